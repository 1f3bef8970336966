import { choose, tell } from './dialogs';
import type { PageLook } from './links';

export async function openLink(address: string) {
  if (/^(tel|mailto|sms):/.test(address)) location.href = address;
  else await openPage(address);
}

export const ownHost = () => location.host;

export const openAppSettings = () =>
  tell('Look in your browser', 'What this page may do is set beside its address, at the top of the window.');

export const openBluetoothSettings = openAppSettings;

/** A browser opens a page only just after a press, so one that took long to make waits for another. */
export async function openPage(address: string, _look?: PageLook) {
  if (window.open(address, '_blank')) return;
  const cancel = { label: 'Cancel', style: 'cancel' } as const;
  if ((await choose('Ready', 'Your browser needs one more tap to show it.', [cancel, 'Open'])) === 'Open')
    open(address);
}

/** The page opens in a window of its own, which can only bring an answer back to this app's own address. */
export async function signIn(address: string, returnTo: string): Promise<string | null> {
  const back = returnTo.replace(/^tavrel:\/\//, `${location.origin}/`);
  const page = open(address, 'width=480,height=720');
  return new Promise((resolve) => {
    const looking = setInterval(() => {
      const at = addressesOf(page).find((address) => address.startsWith(back));
      if (!page.closed && !at) return;
      clearInterval(looking);
      page.close();
      resolve(at?.replace(back, returnTo) ?? null);
    }, 300);
  });
}

function open(address: string, features?: string) {
  const page = window.open(address, '_blank', features);
  if (!page) throw new Error('Your browser stopped the page from opening. Allow pop-ups for Tavrel and try again.');
  return page;
}

/** Where the window is, and where it was when its page came: the app there may have moved on. None on another site. */
function addressesOf(page: Window) {
  try {
    return [page.location.href, ...page.performance.getEntriesByType('navigation').map(({ name }) => name)];
  } catch {
    return [];
  }
}
