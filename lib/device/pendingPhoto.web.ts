/** A browser's page stays while a photo is taken. */
export const takePending = async (): Promise<string | null> => null;
