import { setStringAsync } from 'expo-clipboard';

export const copyText = async (text: string) => {
  if (!(await setStringAsync(text))) throw new Error('The clipboard took nothing.');
};
