import { Platform, useWindowDimensions } from 'react-native';

/** Whether the phone's text is so large that boxes side by side would break their words. */
export const useLargeText = () => useWindowDimensions().fontScale > 1.3;

/**
 * A browser doesn't tell its text size. There a box stays as wide as its longest word, and goes to the next line
 * when its row has no room for that.
 */
export const wordWide = Platform.OS === 'web' ? { minWidth: 'min-content' as unknown as number } : undefined;
