import type { TextInput } from 'react-native';

/** Scrolls a box for text to the end of what it holds, without opening the keyboard. */
export const showEnd = (box: TextInput, text: string) => box.setSelection(text.length, text.length);
