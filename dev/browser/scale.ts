import type { Page } from 'playwright-core';
import { net } from '@/lib/device/tcp';
import { press } from './app';

type Tell = (name: string, event: object) => void;
type Bridge = { netOpen: unknown; netClose: unknown; netProbe: unknown; TavrelNet: { tell: Tell } };

/** Picks a weigh head's own file on the screen of all weights, which then asks about it. */
export async function bringIn(page: Page, ...lines: string[]) {
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Import a session');
  const buffer = Buffer.from(lines.join('\r\n'));
  await (await chooser).setFiles({ name: 'session.csv', mimeType: 'text/csv', buffer });
}

/**
 * Gives an open page what a phone has and a browser lacks: real connections to weigh heads, as one of `dev/scale`. The
 * page is loaded anew for it. `ip` is the phone's address on its Wi-Fi; "Find it" looks at the same with a 1 at its end.
 */
export async function giveWifi(page: Page, ip = '127.0.0.1') {
  if (!net) throw new Error('Node can connect.');
  const { open, close, probe, addListener } = net;
  const names = ['onData', 'onClose'] as const;
  const tell = (name: string) => (event: object) =>
    page
      .evaluate(([to, what]) => (globalThis as unknown as Bridge).TavrelNet.tell(to, what), [name, event] as const)
      .catch(() => {}); // the page is closed, or loads
  const listening = names.map((name) => addListener(name, tell(name)));
  page.on('close', () => listening.forEach((subscription) => subscription.remove()));

  await page.exposeFunction('netOpen', open);
  await page.exposeFunction('netClose', close);
  await page.exposeFunction('netProbe', probe);
  await page.addInitScript((address) => {
    const { netOpen, netClose, netProbe } = globalThis as unknown as Bridge;
    const heard: Record<string, Set<(event: object) => void>> = { onData: new Set(), onClose: new Set() };
    const bridge = {
      open: netOpen,
      close: netClose,
      probe: netProbe,
      wifiAddress: () => ({ ip: address }),
      addListener(name: string, listener: (event: object) => void) {
        heard[name]!.add(listener);
        return { remove: () => heard[name]!.delete(listener) };
      },
      tell: (name: string, event: object) => heard[name]!.forEach((listener) => listener(event)),
    };
    Object.assign(globalThis, { TavrelNet: bridge });
  }, ip);
  await page.reload();
}
