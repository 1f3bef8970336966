import { useState, type ReactNode } from 'react';
import { LinkLine } from '@/ui/kit/LinkLine';
import type { Records } from '@/ui/useRecords';

/** A line of the page: a heading, a card, a button. Only those near the screen are drawn, as there may be thousands. */
export type Piece = { key: string; draw: () => ReactNode };

/** What a section shows once its records are there. */
export type Section = { records: Records<unknown>; pieces: Piece[] };

/** More cards than this would keep the next section out of reach. */
const FEW = 30;

/** Shows the first cards of a long section, at least so many, and a line that brings the others. */
export function useFew(name: string) {
  const [all, showAll] = useState(false);
  return <Item,>(items: readonly Item[], toPiece: (item: Item) => Piece, least = 0): Piece[] => {
    const shown = all ? items : items.slice(0, Math.max(FEW, least));
    const pieces = shown.map(toPiece);
    if (shown.length === items.length) return pieces;
    const more = () => <LinkLine title={`Show all ${items.length}`} onPress={() => showAll(true)} />;
    return [...pieces, { key: `more ${name}`, draw: more }];
  };
}
