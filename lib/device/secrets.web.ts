/** A browser has no keychain: whoever can use this browser's profile can read what is kept here. */
export const getSecret = async (name: string): Promise<string | null> => localStorage.getItem(name);
export const setSecret = async (name: string, value: string) => localStorage.setItem(name, value);
export const removeSecret = async (name: string) => localStorage.removeItem(name);
