/** Letters and digits drawn at random. */
const random = (length: number) => Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('');

const now = () => Date.now().toString(36);

/** A record's id: 8 random characters, then the time, 16 in all. */
export const id = () => random(8) + now();

/** The ids of breeding records ("br"), milk statements ("milk", "mi") and crop inputs ("ci"). */
export const idWith = (prefix: 'br' | 'milk' | 'mi' | 'ci') => `${prefix}-${now()}-${random(6)}`;

/** A support message's id until the service host gives it its own. */
export const localId = () => `local_${Date.now()}_${random(6)}`;

/** The time that a row is written. */
export const nowIso = () => new Date().toISOString();
