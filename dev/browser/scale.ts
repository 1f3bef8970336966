import type { Page } from 'playwright-core';
import { net } from '@/lib/device/tcp';

type Tell = (name: string, event: object) => void;
type Bridge = { netOpen: unknown; netClose: unknown; netProbe: unknown; TavrelNet: { tell: Tell } };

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
