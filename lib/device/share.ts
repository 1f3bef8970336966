import { isAvailableAsync, shareAsync } from 'expo-sharing';
import { Share } from 'react-native';
import { fileKind } from './fileKinds';

/** Offers a file to the phone's other apps, and says whether the phone can do that at all. */
export async function shareFile(address: string, title?: string) {
  if (!(await isAvailableAsync())) return false;
  const { mimeType, uti } = fileKind(address);
  await shareAsync(address, { mimeType, UTI: uti, dialogTitle: title });
  return true;
}

/** Offers a text to the phone's other apps; false when the farmer closed the sheet, where the phone tells. */
export const shareText = async (message: string, title?: string) =>
  (await Share.share({ message, title }, { dialogTitle: title, subject: title })).action !== Share.dismissedAction;
