/** A phone's Back comes from the router; only a browser has one that doesn't. */
export const takeBrowserBack = (_path: string, _onBack: () => void) => () => {};
