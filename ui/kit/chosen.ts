import { Platform } from 'react-native';

/** Tells a screen reader whether a button of a set is the chosen one; a browser has another word for it. */
export const chosen = (is: boolean) => (Platform.OS === 'web' ? { 'aria-pressed': is } : { 'aria-selected': is });
