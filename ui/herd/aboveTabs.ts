import type { Href } from 'expo-router';

/** A notice's route is text, as the phone and the service host keep it. */
const FOCUS_LIST = /^\/livestock(?=\?(.*&)?focus=)/;

/**
 * Where a target is opened from a screen that lies above the tabs, or by a notice. The Livestock tab's focus lists have
 * an address of their own for that: the tabs would come up a second time, and Back wouldn't lead to what was open.
 */
export function aboveTabs(target: Href): Href {
  if (typeof target === 'string') return target.replace(FOCUS_LIST, '/focus-list') as Href;
  const { pathname, params } = target;
  return pathname === '/livestock' && params && 'focus' in params ? { pathname: '/focus-list', params } : target;
}
