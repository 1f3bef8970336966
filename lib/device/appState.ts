import { AppState } from 'react-native';

/** Calls the listener whenever the app comes to the front, until the function that it returns is called. */
export function onForeground(listener: () => void) {
  const listening = AppState.addEventListener('change', (state) => {
    if (state === 'active') listener();
  });
  return () => listening.remove();
}

/** Calls the listener whenever the app leaves the screen, until the function that it returns is called. */
export function onBackground(listener: () => void) {
  const listening = AppState.addEventListener('change', (state) => {
    if (state === 'background') listener();
  });
  return () => listening.remove();
}
