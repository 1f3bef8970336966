import { Platform, useWindowDimensions } from 'react-native';

/** Whether the phone's text is so large that boxes side by side would break their words. */
export const useLargeText = () => useWindowDimensions().fontScale > 1.3;

/**
 * A browser doesn't tell its text size. There a box stays as wide as its longest word, and goes to the next line
 * when its row has no room for that.
 */
export const wordWide = Platform.OS === 'web' ? { minWidth: 'min-content' as unknown as number } : undefined;

/** The same for words beside a sum, of which one that is wider than the row itself is broken, as an e-mail address. */
export const wordsBeside =
  Platform.OS === 'web' ? { flexBasis: 'min-content' as unknown as number, minWidth: 0 } : undefined;
