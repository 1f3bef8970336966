import type { TavrelNet } from './tavrelNet';

/** A browser can't connect to a plain address, unless its page brings what does it for it. */
export const net: TavrelNet | null = (globalThis as { TavrelNet?: TavrelNet }).TavrelNet ?? null;
