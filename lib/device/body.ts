export type Piece = string | Uint8Array<ArrayBuffer> | Blob;

/** A piece of a long request. Bytes, since the phones' own fetch turns a Blob into base64 first and drops its type. */
export const piece = (text: string): Piece => new TextEncoder().encode(text);

export function join(pieces: Piece[]): { body: BodyInit; size: number } {
  const all = pieces as Uint8Array<ArrayBuffer>[];
  const size = all.reduce((sum, { length }) => sum + length, 0);
  const body = new Uint8Array(size);
  let at = 0;
  for (const bytes of all) {
    body.set(bytes, at);
    at += bytes.length;
  }
  return { body, size };
}
