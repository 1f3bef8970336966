import { requireOptionalNativeModule } from 'expo';

type Screen = Record<'activate' | 'deactivate', (tag: string) => Promise<unknown>>;

/** Expo brings it along. */
const screen = requireOptionalNativeModule<Screen>('ExpoKeepAwake');
const TAG = 'listening';

/** Keeps the phone from locking itself, which it does after half a minute without a touch, until the given function is called. */
export function stayAwake() {
  screen?.activate(TAG).catch(() => {});
  return () => void screen?.deactivate(TAG).catch(() => {});
}
