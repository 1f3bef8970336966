/** A stored list's entries; text that doesn't read as a list holds none. */
export const readList = <Item>(text: string | null | undefined) => listOf(readJson(text)) as Item[];

/** A stored object's members; text that doesn't read as an object holds none. */
export function readObject<Members extends object>(text: string | null | undefined): Partial<Members> {
  const value = readJson(text);
  return isObject(value) && !Array.isArray(value) ? value : {};
}

/** Whether a value is an object or a list. */
export const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Whether a value is a number to reckon with. */
export const isNumber = (value: unknown): value is number => Number.isFinite(value);

/** What a stored JSON text holds; null where it doesn't read. */
export function readJson(text: string | null | undefined): unknown {
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    return null;
  }
}

/** The entries of something read from outside; what is no list holds none. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The members of something read from outside, each of whatever type; what is no object has none. */
export const membersOf = <Known extends object>(value: unknown) =>
  (isObject(value) ? value : {}) as { [Key in keyof Known]?: unknown };

/** A text or number of something read from outside, as a box shows it: '' for anything else. */
export const asTyped = (value: unknown) =>
  typeof value === 'string' || Number.isFinite(value) ? String(value).trim() : '';
