import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setOffline } from './network.node';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('plain ground stands in for a map that can’t be had, until there is signal', async () => {
  vi.stubEnv('EXPO_PUBLIC_MAPBOX_TOKEN', 'key');
  const { useMapStyle } = await import('./useMapStyle');
  const { result } = renderHook(useMapStyle);
  const isPlainAfter = (ms: number) => {
    act(() => void vi.advanceTimersByTime(ms));
    return result.current.isPlain;
  };
  act(() => result.current.onFault());
  expect([isPlainAfter(1000), isPlainAfter(1000)]).toEqual([false, true]);
  act(() => result.current.onStyle()); // the plain one

  act(() => setOffline(false));
  expect([isPlainAfter(7000), isPlainAfter(1000)]).toEqual([false, true]); // it hung on a weak signal

  act(() => setOffline(false));
  act(() => result.current.onFault());
  act(() => result.current.onStyle()); // the phone had kept it
  act(() => result.current.onFault()); // a single picture is missing
  expect(isPlainAfter(60_000)).toBe(false);
});
