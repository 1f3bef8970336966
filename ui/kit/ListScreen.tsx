import type { ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { Card } from './Card';
import { Frame, scrolling, Title, usePageStyle } from './Frame';
import { Missing } from './Loaded';
import { Body } from './text';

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
};

/** A list of records of any length. It waits for them, and says so when there are none or when they can't be read. */
export const ListScreen = <Item,>({ records, empty, children, title, header, footer, card, foot }: Props<Item>) => (
  <Frame title={title}>
    <FlatList
      {...scrolling}
      data={records.data}
      renderItem={({ item, index }) =>
        card ? (
          <View style={[styles.inCard, !index && styles.first, index + 1 === records.data?.length && styles.last]}>
            {children(item)}
          </View>
        ) : (
          <>{children(item)}</>
        )
      }
      ItemSeparatorComponent={card ? undefined : Gap}
      ListHeaderComponent={
        <>
          <Title>{title}</Title>
          {header}
        </>
      }
      ListEmptyComponent={records.data ? <None>{empty}</None> : <Missing {...records} />}
      ListFooterComponent={<>{footer}</>}
      contentContainerStyle={usePageStyle()}
    />
    {foot}
  </Frame>
);

const None = ({ children }: { children: ReactNode }) =>
  typeof children === 'string' ? (
    <Card>
      <Body>{children}</Body>
    </Card>
  ) : (
    children
  );

const Gap = () => <View style={styles.gap} />;

const styles = StyleSheet.create({
  gap: { height: 12 },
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
