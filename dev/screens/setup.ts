import { cleanup, configure, fireEvent, getConfig, render, screen, waitFor } from '@testing-library/react';
import { usePreventRemove } from 'expo-router/react-navigation';
import { afterEach, vi } from 'vitest';

/** Has React finish what it is drawing, and tell each button what it now does: on a busy machine a test presses before that. */
const finishDrawing = () => render(null, { container: elsewhere }); // it finishes all else with it
const elsewhere = document.createElement('div');

const { asyncWrapper } = getConfig();
configure({
  asyncUtilTimeout: 60_000, // as patient as the tests' other waits
  async asyncWrapper(wait) {
    const found = await asyncWrapper(wait);
    finishDrawing();
    return found;
  },
});

afterEach(() => {
  cleanup();
  vi.clearAllMocks();
  for (const name of Object.keys(params)) delete params[name];
});

// jsdom has no permissions API, which expo-camera asks as soon as a scanner is drawn.
Object.assign(navigator, { permissions: { query: async () => ({ state: 'prompt' }) } });

/** What a screen test reads to see where a press led. */
export const router = { push: vi.fn(), replace: vi.fn(), back: vi.fn(), setParams: vi.fn(), canGoBack: vi.fn() };

const takesPresses = (at: HTMLElement) => at.isConnected && at.ariaDisabled !== 'true';

async function toPress(role: string, name: string | RegExp): Promise<HTMLElement> {
  const found = await waitFor(() => {
    const at = screen.getByRole(role, { name });
    if (takesPresses(at)) return at;
    throw new Error(`“${at.textContent}” takes no press.`);
  });
  return takesPresses(found) ? found : toPress(role, name); // it may have changed since
}

/** Presses a button as soon as it is there and takes presses. */
export const press = async (name: string | RegExp) => fireEvent.click(await toPress('button', name));

/** Ticks a row of a list to pick from, or takes its tick away. */
export const pick = async (name: string | RegExp) => fireEvent.click(await toPress('checkbox', name));

/** Types into the box with that label. */
export const type = async (label: string | RegExp, value: string) =>
  fireEvent.change(await screen.findByLabelText(label), { target: { value } });

/** Presses a wizard's Next. */
export async function next(times = 1) {
  for (let i = 0; i < times; i++) await press('Next');
}

/** Whether the screen under test asks before it is left. */
export const asksToLeave = () => vi.mocked(usePreventRemove).mock.lastCall![0];

/** What Back does where it asks first. */
export const goBack = () => vi.mocked(usePreventRemove).mock.lastCall![1]({ data: { action: { type: 'GO_BACK' } } });

/** Whether a tap would reach that part of the screen. */
export function takesTaps(at: Element | null) {
  while (at && getComputedStyle(at).pointerEvents !== 'none') at = at.parentElement;
  return !at;
}

/** What the address of the screen under test gives it. */
export const params: Record<string, string> = {};

vi.mock('expo-router', async () => {
  const { createElement, useEffect } = await import('react');
  return {
    Link: ({ children }: { children: string }) => createElement('a', null, children),
    Stack: { Screen: () => null },
    router,
    useNavigation: () => ({ getState: () => undefined, isFocused: () => true }),
    useIsFocused: () => true,
    usePathname: () => '/',
    useFocusEffect: (run: () => void) => useEffect(run, [run]),
    useLocalSearchParams: () => params,
    useRouter: () => router,
  };
});

vi.mock('expo-router/react-navigation', () => ({ usePreventRemove: vi.fn() }));
