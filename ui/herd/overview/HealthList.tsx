import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { healthList, type HealthKey } from '@/lib/herd/overview/healthLists';
import type { HerdView } from '@/lib/herd/overview/readHerd';
import type { Herd } from '@/lib/store/herd/kinds';
import { BigButton } from '@/ui/kit/BigButton';
import { Empty } from '@/ui/kit/Empty';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';
import { TagRow } from './TagRow';
import { TbTests } from './TbTests';

/** The animals of one health list, and what to record about them. */
export function HealthList({ herd, list, records }: { herd: Herd; list: HealthKey; records: Records<HerdView> }) {
  const shown = records.data && healthList(list, herd, records.data.health);
  const record = shown?.record;
  return (
    <ListScreen
      card
      records={{ ...records, data: shown?.rows }}
      header={shown?.about && <Body style={styles.about}>{shown.about}</Body>}
      empty={shown && <Empty icon={shown.empty.icon}>{shown.empty.words}</Empty>}
      footer={
        <>
          {record && <BigButton title={record.title} onPress={() => router.push(record.route)} style={styles.record} />}
          {!!shown?.tbTests?.length && <TbTests tests={shown.tbTests} />}
        </>
      }
    >
      {({ animalId, tag, text, urgent }) => <TagRow strong animalId={animalId} tag={tag} text={text} urgent={urgent} />}
    </ListScreen>
  );
}

const styles = StyleSheet.create({ about: { marginBottom: 14 }, record: { marginTop: 16 } });
