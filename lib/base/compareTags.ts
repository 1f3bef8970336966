/**
 * Tags are compared in two ways. Those in the records by `tagKey`, in code and in SQL: only white space and letter case
 * don't count, so that "12-3" and "123" stay two animals. What was read or scanned, by `sameTag`: no dash or dot counts.
 */

/** What a tag in the records is looked up by. The stored writing stays as it is. */
export const tagKey = (tag: string | null | undefined) => (tag ?? '').replace(/\s/g, '').toUpperCase();

/** All that `\s` stands for: tags copied from a page or a document come with thin and non-breaking spaces. */
const BLANKS = [
  ...[9, 10, 11, 12, 13, 32, 160, 5760],
  ...[8192, 8193, 8194, 8195, 8196, 8197, 8198, 8199, 8200, 8201, 8202],
  ...[8232, 8233, 8239, 8287, 12288, 65279],
];

/** The same of a column in SQL. An index on it serves only queries that take it from here. */
export const tagKeyOf = (column: string) =>
  `UPPER(${BLANKS.reduce((text, blank) => `REPLACE(${text}, char(${blank}), '')`, column)})`;

/** A text's letters and digits, in upper case. */
export const bareTag = (text?: string | null) => (text ?? '').toUpperCase().replace(/[^A-Z0-9]/g, '');

/** Whether a tag that was read is this one, however it is written. An electronic number isn't the tag it stands for. */
export const sameTag = (a?: string | null, b?: string | null) => bareTag(a) === bareTag(b);
