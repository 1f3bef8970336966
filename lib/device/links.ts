import * as browser from 'expo-web-browser';
import { Linking, Platform } from 'react-native';

/** Opens what an address stands for: a page in the phone's browser, the dialler (`tel:`), a mail (`mailto:`). */
export async function openLink(address: string) {
  await Linking.openURL(address);
}

/** The name of the server that the app's own page came from; a phone has none. */
export const ownHost = () => '';

/** The phone's own settings page for the app, where permissions are given. */
export const openAppSettings = () => Linking.openSettings();

/** Where the phone is paired with others. An iPhone opens no page of its settings but the app's own. */
export const openBluetoothSettings = () =>
  Platform.OS === 'android'
    ? Linking.sendIntent('android.settings.BLUETOOTH_SETTINGS').catch(openAppSettings)
    : openAppSettings();

/** How the browser inside the app looks: the colours of its bar, or as a sheet over the screen. */
export type PageLook = { bar?: string; controls?: string; sheet?: boolean };

/** Shows a page inside the app. */
export const openPage = async (address: string, { bar, controls, sheet }: PageLook = {}): Promise<void> =>
  void (await browser.openBrowserAsync(address, {
    toolbarColor: bar,
    controlsColor: controls,
    enableBarCollapsing: true,
    presentationStyle: sheet ? browser.WebBrowserPresentationStyle.PAGE_SHEET : undefined,
  }));

/** Lets the farmer sign in on a page, and gives the address it came back to; null when they closed it. */
export async function signIn(address: string, returnTo: string): Promise<string | null> {
  const end = await browser.openAuthSessionAsync(address, returnTo);
  return end.type === 'success' ? end.url : null;
}
