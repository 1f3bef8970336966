import { bareTag, tagKey } from '../compareTags';

/** What a UK ear tag looks like. Every region's pack uses these rules. */
export const ukTags = {
  name: 'UK eartag',
  placeholder: 'UK 123456 12345',

  /** "UK" and 12 digits, whatever spaces, dashes and letter case it came with; else null. */
  tidy(text?: string | null) {
    const tag = bareTag(text);
    return /^UK\d{12}$/.test(tag) ? tag : null;
  },

  /** The tag that an electronic number stands for: 826 is the UK. */
  fromIso: (number: string) => (/^826\d{12}$/.test(number) ? `UK${number.slice(3)}` : null),

  /** Twelve digits that were typed are a tag without its "UK"; after 826 they are an electronic number that lacks some. */
  fromDigits(text: string) {
    const digits = bareTag(text);
    return /^(?!826)\d{12}$/.test(digits) ? `UK${digits}` : null;
  },

  /** The tag as it is printed: the flock or herd mark small, the animal's own number big. */
  parts(text?: string | null) {
    const tag = tagKey(text);
    const [, small, big] = /^UK0(\d{6})(\d{5})$/.exec(tag) ?? [];
    if (small && big) return { small: `UK0 ${small}`, big };
    const [, mark, number] = /^UK(\d{6})(\d{6})$/.exec(tag) ?? [];
    return mark && number ? { small: `UK ${mark}`, big: number } : null;
  },

  isSheep: (text?: string | null) => /^UK0\d{11}$/.test(tagKey(text)),
};
