import { getDocumentAsync } from 'expo-document-picker';

/** `readPickedText` reads its text, and `readBase64(address)` the whole of it. */
export type PickedFile = {
  name: string;
  address: string;
  /** In bytes, where the phone tells. */
  size?: number;
};

/**
 * Lets the farmer choose one file; null when they think better of it. `kinds` are media types: other files are mostly
 * greyed out, and many a CSV goes by a wrong type, so name every type that it may go by.
 */
export async function pickFile(kinds: string[] = ['*/*']): Promise<PickedFile | null> {
  const { assets } = await getDocumentAsync({ type: kinds, copyToCacheDirectory: true });
  const file = assets?.[0];
  return file ? { name: file.name, address: file.uri, size: file.size } : null;
}
