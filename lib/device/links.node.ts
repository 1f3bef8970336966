import type { PageLook } from './links';

/** For tests: every address opened, and what the next sign-in comes back with. */
export const opened: string[] = [];
export const signIns: (string | null)[] = [];

export const openLink = async (address: string) => void opened.push(address);
export const openAppSettings = async () => void opened.push('app-settings:');
export const openPage = async (address: string, _look?: PageLook) => void opened.push(address);

export async function signIn(address: string, _returnTo: string): Promise<string | null> {
  opened.push(address);
  return signIns.shift() ?? null;
}
