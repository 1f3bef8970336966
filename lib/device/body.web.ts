import type { Piece } from './body';

/** A piece of a long request. A browser copies a long text or bytes in the page's own thread, and a Blob beside it. */
export const piece = (text: string): Piece => new Blob([text]);

export function join(pieces: Piece[]) {
  const body = new Blob(pieces, { type: 'application/json' });
  return { body, size: body.size };
}
