import * as phone from 'expo-location';

let asking: Promise<{ granted: boolean }> | undefined;
const ask = () => (asking ??= phone.requestForegroundPermissionsAsync().finally(() => (asking = undefined)));

/** Whether the app may know where the phone is. Asks the farmer only if they were never asked. */
export async function mayLocate() {
  try {
    const { granted, status } = await phone.getForegroundPermissionsAsync();
    return granted || (status === 'undetermined' && (await ask()).granted);
  } catch {
    return false;
  }
}

/**
 * Where the phone is, as [longitude, latitude]: where it last knew itself to be, else found out now. Asks the farmer for
 * leave first; null where they refuse or no position can be had.
 */
export async function whereAmI(): Promise<[number, number] | null> {
  try {
    const { granted } = await phone.getForegroundPermissionsAsync();
    if (!granted && !(await ask()).granted) return null;
    const { coords } = (await phone.getLastKnownPositionAsync()) ?? (await phone.getCurrentPositionAsync());
    return [coords.longitude, coords.latitude];
  } catch {
    return null;
  }
}
