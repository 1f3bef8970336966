import type { ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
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
};

/** A list of records of any length. It waits for them, and says so when there are none or when they can't be read. */
export const ListScreen = <Item,>({ records, empty, children, title, header, footer }: Props<Item>) => (
  <Frame title={title}>
    <FlatList
      {...scrolling}
      data={records.data}
      renderItem={({ item }) => <>{children(item)}</>}
      ItemSeparatorComponent={Gap}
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

const styles = StyleSheet.create({ gap: { height: 12 } });
