import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { ageInYears, findInGroup, oldestFirst } from '@/lib/herd/overview/herdGroups';
import type { HerdView } from '@/lib/herd/overview/readHerd';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel } from '@/lib/store/herd/animals';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK } from '@/ui/herd/herdLook';
import { Empty } from '@/ui/kit/Empty';
import { ListScreen } from '@/ui/kit/ListScreen';
import { SearchBox } from '@/ui/kit/SearchBox';
import { Body } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';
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
          <Body>None in this group with that in the tag.</Body>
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

const countedNote = (count: number, more: boolean) =>
  `${more ? `Plus ${count}` : `${count} in this group`}, counted by head rather than tag.`;

const styles = StyleSheet.create({ note: { marginTop: 14 } });
