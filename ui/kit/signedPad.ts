import { Platform, type KeyboardTypeOptions } from 'react-native';

/** Keys for an amount that may be below nothing, as a credit or a discount: the decimal pads have no minus. */
export const signedPad: KeyboardTypeOptions | undefined = Platform.select({
  ios: 'numbers-and-punctuation',
  android: 'numeric',
});
