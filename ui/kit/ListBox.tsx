import type { ReactNode } from 'react';
import { FlatList, ScrollView, StyleSheet, View } from 'react-native';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { NoRows } from './NoRows';

/** What a box looks like in which a list scrolls. */
export const boxLook = {
  maxHeight: 300,
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: colors.edge,
  borderRadius: radius.control,
} as const;

type Props<Item> = {
  /** As `useRecords` gives them. */
  records: Records<readonly Item[]>;
  /** Shown once it is known that there are none. */
  empty: string;
  children: (item: Item) => ReactNode;
};

/** A list of any length inside a page: it scrolls in a box of its own, so that what stands below it stays near. */
export const ListBox = <Item extends { id: string }>({ records, empty, children }: Props<Item>) =>
  records.data?.length ? <RowsBox rows={records.data}>{children}</RowsBox> : <NoRows records={records}>{empty}</NoRows>;

type RowsProps<Item> = { rows: readonly Item[]; children: (item: Item) => ReactNode };

/** The same for rows that are there. */
export const RowsBox = <Item extends { id: string }>({ rows, children }: RowsProps<Item>) => (
  // Lying across, it keeps React Native from warning of a list without a height: this one has one.
  <ScrollView
    horizontal
    scrollEnabled={false}
    keyboardShouldPersistTaps="handled"
    contentContainerStyle={styles.across}
  >
    <FlatList
      nestedScrollEnabled
      initialNumToRender={6} // as many as the box shows
      windowSize={5}
      keyboardShouldPersistTaps="handled"
      data={rows}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <>{children(item)}</>}
      ItemSeparatorComponent={Rule}
      style={styles.box}
    />
  </ScrollView>
);

const Rule = () => <View style={styles.rule} />;

const styles = StyleSheet.create({
  rule: { height: 1, backgroundColor: colors.track },
  across: { width: '100%' },
  box: { ...boxLook, width: '100%' },
});
