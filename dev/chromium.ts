import { chromium } from 'playwright-core';

/**
 * What Chromium is to do without. Each new phone gets a window, for whose address bar it would load pages of its own,
 * which take longer than the app does, and a process in reserve.
 */
const WINDOW = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess'];

/** Playwright's own list, since Chromium heeds only the last one that it's given. */
const PLAYWRIGHTS = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'TcpPortRandomizationWin',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
];

/** Starts a browser without a window on the screen; `args` are more of Chromium's own. */
export const startChromium = (executablePath: string, args: string[] = []) =>
  chromium.launch({
    executablePath,
    args: [`--disable-features=${[...PLAYWRIGHTS, ...WINDOW].join()}`, ...args],
  });
