import { BackHandler } from 'react-native';

/**
 * Hands each press of Android's Back button to the screen, until the function that this gives is called. An iPhone has no
 * such button, and a browser's Back brings the address before.
 */
export function holdBackButton(onBack: () => void) {
  if (process.env.EXPO_OS !== 'android') return () => {};
  const taking = BackHandler.addEventListener('hardwareBackPress', () => {
    onBack();
    return true;
  });
  return () => taking.remove();
}
