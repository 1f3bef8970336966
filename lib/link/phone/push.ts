import { mayNotify, pushToken } from '@/lib/device/notify';
import { call } from '@/lib/link/call';
import { meta, setMeta } from '@/lib/store/meta';

declare module '@/lib/link/actions' {
  interface SyncActions {
    pushToken: { ask: { token: string }; reply: object };
  }
}

/** The app's project at the platforms' push service. */
const PROJECT = process.env.EXPO_PUBLIC_PUSH_PROJECT ?? '';

/** Tells the service host where its notices reach this phone. Never asks the farmer, never fails. */
export async function registerPush() {
  try {
    if (!(await mayNotify())) return;
    const token = await pushToken(PROJECT);
    if (!token || token === (await meta('pushTokenSent'))) return;
    await call({ action: 'pushToken', token });
    await setMeta('pushTokenSent', token);
  } catch {
    // the next start tries again
  }
}
