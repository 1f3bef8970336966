import { useDeferredValue, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import type { MonthGroup } from '@/lib/books/lists/byMonth';
import { GAP } from '@/ui/kit/ListScreen';
import type { Piece } from '@/ui/kit/pieces';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { colors, radius } from '@/ui/theme';
import type { Sight } from './useInSight';

type Drawing<Item> = {
  /** How many of what are in a month. */
  about: (items: readonly Item[]) => string;
  row: (item: Item) => ReactNode;
  /** Stands under the rows. */
  foot: (month: MonthGroup<Item>) => ReactNode;
};

/** As many rows of a month as a screen holds. */
const FIRST = 6;

/**
 * A card for each month, of which one can be open. Its rows are lines of the page like the cards, drawn only near the
 * screen: a large farm has a hundred papers a month.
 */
export function useMonths(sight: Sight) {
  const [open, setOpen] = useState<string | null>(null);
  const drawn = useDeferredValue(open); // a month shows its first rows at once, and the others as soon as they are drawn
  const moved = useRef<number>(undefined);
  const { list, line, bring } = sight;
  // A month that closes above takes its rows away, and the one that was pressed would be far off.
  useLayoutEffect(() => {
    const index = moved.current;
    moved.current = undefined;
    if (index === undefined) return;
    list.current?.scrollToIndex({ index, animated: false });
    return bring();
  }, [open, list, bring]);

  return <Item extends { id: string }>(months: readonly MonthGroup<Item>[], { about, row, foot }: Drawing<Item>) => {
    const openAt = months.findIndex(({ key }) => key === open);
    return months.flatMap((month, index): Piece[] => {
      const { key, label, list: items, total } = month;
      const isOpen = key === open;
      const draw = () => (
        <View ref={isOpen ? line : undefined}>
          <Row
            card
            title={label}
            sub={about(items)}
            value={fmtMoney(total)}
            open={isOpen}
            onPress={() => {
              if (openAt >= 0 && openAt < index) moved.current = index;
              setOpen(isOpen ? null : key);
            }}
            style={isOpen && OPEN}
          />
        </View>
      );
      if (!isOpen) return [{ key, draw }];
      return [
        { key, draw },
        ...(key === drawn ? items : items.slice(0, FIRST)).map((item, place) => ({
          key: item.id,
          draw: () => (
            <Settling moved={place} style={styles.row}>
              {row(item)}
            </Settling>
          ),
        })),
        { key: `foot ${key}`, draw: () => <View style={[styles.row, styles.foot]}>{foot(month)}</View> },
      ];
    });
  };
}

const OPEN = { borderBottomLeftRadius: 0, borderBottomRightRadius: 0 };

const styles = StyleSheet.create({
  // Takes back the list's gap: an open month is one card.
  row: {
    marginTop: -GAP,
    paddingBottom: 4,
    backgroundColor: colors.surface,
    borderColor: colors.edge,
    borderWidth: 1,
    borderTopWidth: 0,
  },
  foot: {
    gap: 10,
    padding: 16,
    paddingBottom: 16, // the rows' own is less
    borderBottomLeftRadius: radius.card,
    borderBottomRightRadius: radius.card,
  },
});
