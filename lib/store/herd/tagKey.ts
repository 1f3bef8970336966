/** A tag as tags are compared: without white space, in upper case. The stored writing stays as it is. */
export const tagKey = (tag: string | null | undefined) => (tag ?? '').replace(/\s/g, '').toUpperCase();

/** The same of a column in SQL. An index on it serves only queries that take it from here. */
export const tagKeyOf = (column: string) =>
  `UPPER(REPLACE(REPLACE(REPLACE(${column}, ' ', ''), char(9), ''), char(160), ''))`;
