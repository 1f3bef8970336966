import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ageInYears, findInGroup, oldestFirst } from '@/lib/herd/overview/herdGroups';
import type { HerdView } from '@/lib/herd/overview/readHerd';
import { isHere } from '@/lib/herd/register/register';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel, listAnimals, statusLabel } from '@/lib/store/herd/animals';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK } from '@/ui/herd/herdLook';
import { Empty } from '@/ui/kit/Empty';
import { RowsBox } from '@/ui/kit/ListBox';
import { ListScreen } from '@/ui/kit/ListScreen';
import { SearchBox } from '@/ui/kit/SearchBox';
import { Body, Heading } from '@/ui/kit/text';
import { useRecords, type Records } from '@/ui/useRecords';
import { TagRow } from './TagRow';

/** The animals of one group, and the number of those that are only counted. */
export function GroupList({ herd, group, records }: { herd: Herd; group: string; records: Records<HerdView> }) {
  const [text, setText] = useState('');
  const members = useMemo(() => oldestFirst(records.data?.listed.get(group) ?? []), [records.data, group]);
  const shown = useMemo(() => findInGroup(members, text), [members, text]);
  const counted = records.data?.counted.get(group) ?? 0;
  return (
    <ListScreen
      searched
      card
      records={{ ...records, data: records.data && shown }}
      header={
        members.length > 0 && (
          <SearchBox placeholder={`Search ${members.length} by tag or breed`} value={text} onChangeText={setText} />
        )
      }
      empty={
        text.trim() ? (
          <View style={styles.none}>
            <Body>None in this group with that in the tag.</Body>
            <Gone text={text} />
          </View>
        ) : (
          !counted && <Empty icon={HERD_LOOK[herd].icon}>Nobody in this group.</Empty>
        )
      }
      footer={counted > 0 && <Body style={styles.note}>{countedNote(counted, members.length > 0)}</Body>}
    >
      {(animal) => (
        <TagRow
          animalId={animal.id}
          tag={animalLabel(animal)}
          text={[...aboutUntagged(animal), animal.breed, ageInYears(animal.dob)].filter(Boolean).join(' · ')}
        />
      )}
    </ListScreen>
  );
}

const MOST_GONE = 5;

/** Those that have left the farm, of any group: the page of one that never did takes that back. */
function Gone({ text }: { text: string }) {
  const { data: found = [] } = useRecords(listAnimals, text);
  const gone = found.filter((animal) => !isHere(animal)).slice(0, MOST_GONE);
  return (
    gone.length > 0 && (
      <>
        <Heading>Not on the farm any more</Heading>
        <RowsBox rows={gone}>
          {(animal) => <TagRow animalId={animal.id} tag={animalLabel(animal)} text={statusLabel(animal.status)} />}
        </RowsBox>
      </>
    )
  );
}

const countedNote = (count: number, more: boolean) =>
  `${more ? `Plus ${count}` : `${count} in this group`}, counted by head rather than tag.`;

const styles = StyleSheet.create({ note: { marginTop: 14 }, none: { gap: 12 } });
