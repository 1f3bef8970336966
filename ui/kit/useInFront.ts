import { useNavigation } from 'expo-router';

/**
 * Waits until the screen is in front: a notice tapped while it saved may have opened another over it, which "back" would
 * close in its place.
 */
export function useInFront() {
  const navigation = useNavigation();
  return () =>
    new Promise<void>((resolve) => {
      if (navigation.isFocused()) return resolve();
      const stop = navigation.addListener('focus', () => {
        stop();
        resolve();
      });
    });
}
