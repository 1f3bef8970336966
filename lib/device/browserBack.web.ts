/**
 * The router hears of a browser's Back when the address has changed, and leaves the screen without asking it. A screen that
 * has a use for Back itself takes it here, and the browser is sent forward again to where it was.
 */
let taker: { path: string; onBack: () => void } | undefined;
let returningTo: string | undefined;

// The window's listeners are called in the order in which they came: index.ts loads this before there is a router.
window.addEventListener('popstate', (event) => {
  const path = window.location.pathname;
  if (!returningTo) {
    if (!taker || taker.path === path) return;
    returningTo = taker.path;
    taker.onBack();
  }
  event.stopImmediatePropagation();
  if (path === returningTo) returningTo = undefined;
  else window.history.forward();
});

/** Hands each Back to the screen at that address, until the function that this gives is called. */
export function takeBrowserBack(path: string, onBack: () => void) {
  taker = { path, onBack };
  return () => void (taker = undefined);
}
