/** How far the assistant seems to have come after so many seconds, in per cent: nobody knows, and it never quite gets there. */
export const seemsDone = (seconds: number) => Math.max(3, Math.min(92, Math.round(92 * (1 - Math.exp(-seconds / 9)))));
