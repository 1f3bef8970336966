/** A phone has its whole code from the start. */
export const fetchShared = async () => {};
