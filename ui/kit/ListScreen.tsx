import { memo, type ReactNode, type Ref } from 'react';
import { FlatList, InteractionManager, Platform, StyleSheet, View, type FlatListProps } from 'react-native';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { Coming } from './Coming';
import { Frame, scrolling, Title, usePageStyle } from './Frame';
import { NoRows } from './NoRows';

type Props<Item> = {
  /** As `useRecords` gives them. */
  records: Records<readonly Item[]>;
  /** Shown once it is known that there are none: the words, or an `Empty`. */
  empty: ReactNode;
  /** Draws one record. */
  children: (item: Item) => ReactNode;
  /** Only where there is no header: the title, or what the screen draws in its place. */
  title?: ReactNode;
  /** Stands above the rows and scrolls with them, whether there are any or not. */
  header?: ReactNode;
  footer?: ReactNode;
  /** The rows stand in one card, ruled apart, where they aren't cards themselves. */
  card?: boolean;
  /** Stays at the foot of the screen while the rows scroll. */
  foot?: ReactNode;
  /**
   * The list changes at every key of a search. Then few rows stand ready beyond the screen, and each is drawn over with
   * another record rather than made anew, so a row may keep no state of its own.
   */
  searched?: boolean;
  /** Each row holds much, as buttons of its own. Then few are drawn at a time, and few stand ready beyond the screen. */
  heavy?: boolean;
  /** At least so many rows are drawn from the start, as where the farmer is to be led to one of them. */
  least?: number;
  ref?: Ref<FlatList<Item>>;
} & Pick<FlatListProps<Item>, 'refreshControl'>;

/**
 * A list of records of any length. It waits for them, and says so when there are none, when they can't be read, and as long
 * as more of them are on their way to a new phone.
 */
export const ListScreen = <Item,>({
  records,
  empty,
  children,
  title,
  header,
  footer,
  card,
  foot,
  searched,
  heavy,
  least = 0,
  ref,
  refreshControl,
}: Props<Item>) => (
  <Frame title={title}>
    <FlatList
      ref={ref}
      refreshControl={refreshControl}
      onScrollToIndexFailed={STAY}
      {...scrolling}
      maxToRenderPerBatch={5}
      {...(searched && { keyExtractor: byPlace, windowSize: 3 })}
      {...(heavy && { maxToRenderPerBatch: 3, windowSize: 5 })}
      initialNumToRender={Math.max(heavy ? 7 : 10, least)}
      data={records.data}
      renderItem={({ item, index }) =>
        card ? (
          <View style={[styles.inCard, !index && styles.first, index + 1 === records.data?.length && styles.last]}>
            <Drawn item={item} draw={children} />
          </View>
        ) : (
          <Drawn item={item} draw={children} />
        )
      }
      ItemSeparatorComponent={card ? undefined : Gap}
      ListHeaderComponent={
        <>
          <Title>{title}</Title>
          {records.coming && !!records.data?.length && (
            <View style={styles.coming}>
              <Coming when={records.coming} />
            </View>
          )}
          {header}
        </>
      }
      ListEmptyComponent={<NoRows records={records}>{empty}</NoRows>}
      ListFooterComponent={<>{footer}</>}
      contentContainerStyle={usePageStyle()}
    />
    {foot}
  </Frame>
);

// Rows to come are drawn once the app is idle. A browser at work may not be for seconds, and the list would seem to end.
if (Platform.OS === 'web') InteractionManager.setDeadline(20);

/** While it scrolls, a list renders all its rows for each few that are new. Those that are there needn't be drawn again. */
const Drawn = memo(function Drawn({ item, draw }: { item: unknown; draw: (item: never) => ReactNode }) {
  return draw(item as never);
});

/** What was never drawn has no place yet to scroll to. */
const STAY = () => {};

const byPlace = (_: unknown, index: number) => String(index);

/** Between the rows, where they don't stand in one card. */
export const GAP = 12;
const Gap = () => <View style={styles.gap} />;

const styles = StyleSheet.create({
  gap: { height: GAP },
  coming: { marginBottom: GAP },
  inCard: {
    backgroundColor: colors.surface,
    borderColor: colors.edge,
    borderTopColor: colors.track,
    borderTopWidth: 1,
    borderLeftWidth: 1,
    borderRightWidth: 1,
  },
  first: { borderTopColor: colors.edge, borderTopLeftRadius: radius.card, borderTopRightRadius: radius.card },
  last: { borderBottomWidth: 1, borderBottomLeftRadius: radius.card, borderBottomRightRadius: radius.card },
});
