/** For tests: what was copied last. */
export const clipboard = { text: '' };

export const copyText = async (text: string) => void (clipboard.text = text);
