import type { ReactNode } from 'react';
import type { Piece } from '@/ui/kit/pieces';
import { Settling } from '@/ui/kit/Settling';

/**
 * A bill that is approved or paid leaves its list, and the next one comes to lie where it was: the second of two quick taps
 * would approve or pay that one unseen.
 */
export const inPlace =
  <Item extends { id: string }>(card: (item: Item) => ReactNode) =>
  (item: Item, index: number): Piece => ({
    key: item.id,
    draw: () => <Settling moved={index}>{card(item)}</Settling>,
  });
