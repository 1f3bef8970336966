import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { pastDay } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import { healthList, type HealthKey } from '@/lib/herd/overview/healthLists';
import type { HerdView } from '@/lib/herd/overview/readHerd';
import { deleteTbTest, type TbTestRecord } from '@/lib/store/health/tb';
import type { Herd } from '@/lib/store/herd/kinds';
import { BigButton } from '@/ui/kit/BigButton';
import { Empty } from '@/ui/kit/Empty';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import type { Records } from '@/ui/useRecords';
import { TagRow } from './TagRow';

/** The animals of one health list, and what to record about them. */
export function HealthList({ herd, list, records }: { herd: Herd; list: HealthKey; records: Records<HerdView> }) {
  const shown = records.data && healthList(list, herd, records.data.health);
  const { record, tbTest } = shown ?? {};
  return (
    <ListScreen
      card
      records={{ ...records, data: shown?.rows }}
      header={shown?.about && <Body style={styles.about}>{shown.about}</Body>}
      empty={shown && <Empty icon={shown.empty.icon}>{shown.empty.words}</Empty>}
      footer={
        record && (
          <>
            <BigButton title={record.title} onPress={() => router.push(record.route)} style={styles.record} />
            {tbTest && (
              <LinkLine
                title={`Test of ${pastDay(tbTest.testedOn)} recorded by mistake? ›`}
                onPress={() => takeBack(tbTest)}
              />
            )}
          </>
        )
      }
    >
      {({ animalId, tag, text, urgent }) => <TagRow strong animalId={animalId} tag={tag} text={text} urgent={urgent} />}
    </ListScreen>
  );
}

async function takeBack({ id, testedOn }: TbTestRecord) {
  const what = `The one of ${pastDay(testedOn)}. If only its day or result was wrong, record it again after.`;
  if (await isSure('Delete this TB test?', what, 'Delete')) await trySave(() => deleteTbTest(id));
}

const styles = StyleSheet.create({ about: { marginBottom: 14 }, record: { marginTop: 16 } });
