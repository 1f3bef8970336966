import { useDeferredValue, useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { holding } from '@/lib/herd/tags/picking';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { PickerRow } from '@/ui/herd/tags/PickerLists';
import { usePicks } from '@/ui/herd/tags/usePicks';
import { Card } from '@/ui/kit/Card';
import { RowsBox } from '@/ui/kit/ListBox';
import { Live } from '@/ui/kit/Live';
import { SearchBox } from '@/ui/kit/SearchBox';
import { Body, Hint, Text } from '@/ui/kit/text';

type Props = {
  cattle: readonly AnimalRecord[];
  /** Ids, in the order in which they were ticked. */
  ticked: ReadonlySet<string>;
  onTick: (ticked: ReadonlySet<string>) => void;
  /** The part of a tag that is looked for. */
  find: string;
  onFind: (text: string) => void;
};

const SHOWN = 60;

/** Ticks some of the cattle, found by a part of their tags. */
export function CattleTicks({ cattle, ticked, onTick, find, onFind }: Props) {
  // The box takes the keys at once, and the rows follow.
  const wanted = useDeferredValue(find);
  const matches = useMemo(() => holding(cattle, wanted), [cattle, wanted]);
  const shown = useMemo(() => matches.slice(0, SHOWN), [matches]);
  const change = usePicks(ticked, onTick);
  const tap = useMemo(() => (id: string) => change((ids) => ids.delete(id) || ids.add(id)), [change]);
  return (
    <Card style={styles.card}>
      <SearchBox placeholder="Find a tag" value={find} onChangeText={onFind} />
      <Live>
        <Text style={styles.count}>{`${ticked.size} ticked`}</Text>
      </Live>
      {shown.length ? (
        <RowsBox rows={shown}>
          {(animal) => <PickerRow animal={animal} picked={ticked.has(animal.id)} onPress={tap} />}
        </RowsBox>
      ) : (
        <Body>Nothing matches that.</Body>
      )}
      {matches.length > SHOWN && <Hint>{`${matches.length - SHOWN} more — type part of a tag to find them.`}</Hint>}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 12 },
  count: { marginBottom: 10, fontWeight: '700', fontSize: 15 },
});
