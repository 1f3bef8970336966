/** For tests: whether the phone is kept from locking itself. */
export const screen = { isAwake: false };

export function stayAwake() {
  screen.isAwake = true;
  return () => void (screen.isAwake = false);
}
