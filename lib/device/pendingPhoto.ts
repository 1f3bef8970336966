import { getPendingResultAsync } from 'expo-image-picker';

/**
 * The photo, as base64, that was taken while Android had ended the app to make room for the camera; null where there is none.
 * The phone hands it over only once.
 */
export async function takePending(): Promise<string | null> {
  const result = await getPendingResultAsync().catch(() => null); // its file may be gone by now
  const picked = result && 'assets' in result ? result.assets?.[0] : undefined;
  return (picked?.type === 'image' && picked.base64) || null;
}
