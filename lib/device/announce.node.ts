/** For tests: what the screen reader was to say. */
export const announced: string[] = [];

export const announce = async (words: string) => void announced.push(words);
