import type { PageLook } from './links';

/** For tests: every address opened, and what the next sign-in comes back with. */
export const opened: string[] = [];
export const signIns: (string | null)[] = [];

/** Whether the phone has an app for mail. */
export const phone = { mails: true };

export async function openLink(address: string) {
  if (address.startsWith('mailto:') && !phone.mails) throw new Error('No app opens this');
  opened.push(address);
}
export const ownHost = () => '';
export const openAppSettings = async () => void opened.push('app-settings:');
export const openBluetoothSettings = async () => void opened.push('bluetooth-settings:');
export const openPage = async (address: string, _look?: PageLook) => void opened.push(address);

export async function signIn(address: string, _returnTo: string): Promise<string | null> {
  opened.push(address);
  return signIns.shift() ?? null;
}
