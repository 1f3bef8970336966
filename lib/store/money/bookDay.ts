import { toIsoDay } from '@/lib/base/format';

/** The day that a paper counts on: its own or, where that doesn't read as one, the day it was written down. */
export const bookDay = (own: string | null | undefined, { createdAt }: { createdAt: string }) =>
  toIsoDay(own) ?? toIsoDay(createdAt) ?? '';
