export const copyText = async (text: string) => navigator.clipboard.writeText(text);
