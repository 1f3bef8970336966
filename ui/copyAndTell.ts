import { copyText } from '@/lib/device/clipboard';
import { tell } from '@/lib/device/dialogs';
import { tellFailure } from './tellFailure';

/** Copies a text, and tells the farmer that it is copied, in these `words`. */
export const copyAndTell = (text: string, words: string) =>
  copyText(text).then(
    () => tell('Copied', words),
    (error) => tellFailure("Couldn't copy it", error),
  );
