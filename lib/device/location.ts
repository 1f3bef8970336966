import * as phone from 'expo-location';

/**
 * Where the phone is, as [longitude, latitude]: where it last knew itself to be, else found out now. Asks the farmer for
 * leave first; null where they refuse or no position can be had.
 */
export async function whereAmI(): Promise<[number, number] | null> {
  try {
    const { granted } = await phone.getForegroundPermissionsAsync();
    if (!granted && !(await phone.requestForegroundPermissionsAsync()).granted) return null;
    const found = (await phone.getLastKnownPositionAsync()) ?? (await phone.getCurrentPositionAsync());
    return [found.coords.longitude, found.coords.latitude];
  } catch {
    return null;
  }
}
