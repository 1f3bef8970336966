import type { Piece } from './body';

export const piece = (text: string): Piece => text;

export function join(pieces: Piece[]) {
  const body = pieces.join('');
  return { body, size: body.length };
}
