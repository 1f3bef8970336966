/**
 * Whether what was sent may have arrived, though it seems to have failed. `later`: the service host may still be at it, so
 * that it isn't there yet proves nothing.
 */
export type MayHaveArrived = boolean | 'later';

/** The same where no answer tells. With a 504 it was a machine on the way that waited no longer. */
export const mayHaveArrived = ({ status, isLate }: { status?: number; isLate?: boolean }): MayHaveArrived =>
  isLate || status === 504 ? 'later' : true;
