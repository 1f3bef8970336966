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

// After a browser's Back the router takes itself for a step further on than it is, and the header's arrow could lead out of
// the app. So each step knows how many lie behind it.
const { pushState, replaceState, go } = window.history;
const behind = (): number => window.history.state?.behind ?? 0;

window.history.pushState = function (state, ...rest) {
  pushState.call(this, { ...state, behind: behind() + 1 }, ...rest);
};
window.history.replaceState = function (state, ...rest) {
  replaceState.call(this, { ...state, behind: behind() }, ...rest);
};
window.history.go = function (steps = 0) {
  const most = Math.max(steps, -behind());
  if (most || !steps) go.call(this, most);
};
