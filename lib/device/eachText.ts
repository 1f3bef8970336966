type Tell = (text: string, isFinal: boolean) => void;

const letters = (text: string) => text.toLowerCase().replace(/[^a-z0-9]+/g, '');

/** Words that became figures are shorter too, and no new text. */
const isMuchShorter = (text: string, last: string) => text.length < last.length / 2 && !/\d/.test(text);

/**
 * An iPhone may begin a new text after a pause without calling the last one final, which would then be lost. That the last
 * one was whole shows in its confidence, which is 0 until then, or in a text that is suddenly much shorter.
 */
export function keepEachText(tell: Tell) {
  let last = '';
  let isWhole = false;
  return (text: string, isFinal: boolean, confidence = 0) => {
    const isNew = isWhole ? !letters(text).startsWith(letters(last)) : isMuchShorter(text, last);
    if (isNew) tell(last, true);
    tell(text, isFinal);
    last = isFinal ? '' : text;
    isWhole = !isFinal && confidence > 0;
  };
}
