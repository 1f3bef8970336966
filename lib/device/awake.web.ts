/** Not every browser can keep its phone from locking itself. */
export function stayAwake() {
  const lock = (navigator.wakeLock as WakeLock | undefined)?.request('screen').catch(() => null);
  return () => void lock?.then((held) => held?.release());
}
