import { useLocalSearchParams } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { choose, tell } from '@/lib/device/dialogs';
import { readPickedText } from '@/lib/device/pickedText';
import { pickFile } from '@/lib/device/pickFile';
import { recordWeights } from '@/lib/store/herd/events';
import { fmtDlwg } from '@/lib/store/herd/weighings';
import { readSession, sessionWords } from '@/lib/weighing/list/importSession';
import {
  averageGain,
  readWeights,
  shareWeights,
  weightsInOrder,
  WEIGHT_ORDERS,
  type WeightOrder,
} from '@/lib/weighing/list/weightsList';
import { isHerd } from '@/ui/herd/herdLook';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body, Heading, Label, Mono, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';
import { WeightRow } from '@/ui/weighing/list/WeightRow';

/** Every animal that was weighed, with what it gains, and the way in and out for spreadsheets and weigh heads. */
export default function Weights() {
  const { herd } = useLocalSearchParams<{ herd?: string }>();
  const [order, setOrder] = useState<WeightOrder>('gain');
  const records = useRecords(readWeights, isHerd(herd) ? herd : '');
  const weighed = records.data;
  const rows = useMemo(() => weighed && weightsInOrder(weighed, order), [weighed, order]);
  const sheet = useMaking("Couldn't make it");
  const session = useMaking("Couldn't open it");

  const importing = (
    <BigButton half variant="ghost" title="Import a session" onPress={() => session.make('it', importSession)} />
  );
  return (
    <ListScreen
      records={{ ...records, data: rows }}
      header={
        !!weighed?.length && (
          <View style={styles.header}>
            <Card lifted>
              <Label>Average daily gain</Label>
              <Mono style={styles.average}>{fmtDlwg(averageGain(weighed))}</Mono>
              <Small>{`${weighed.length} weighed · since each one's last weighing`}</Small>
            </Card>
            <Pair>
              <BigButton
                half
                variant="ghost"
                title={sheet.busy ? 'Making it…' : 'Spreadsheet'}
                disabled={!!sheet.busy}
                onPress={() => sheet.make('it', () => shareWeights(weighed))}
              />
              {importing}
            </Pair>
            <Chips options={WEIGHT_ORDERS} value={order} onChange={setOrder} />
          </View>
        )
      }
      empty={
        <View style={styles.header}>
          <Card style={styles.none}>
            <Heading>No weights yet</Heading>
            <Body>
              To weigh, tap the orange tag at the bottom, then Weight. Each animal's weights and daily gain show here.
            </Body>
          </Card>
          {importing}
        </View>
      }
    >
      {(row) => <WeightRow weighed={row} />}
    </ListScreen>
  );
}

/** Brings in what a weigh head or a spreadsheet holds, once the farmer has seen what that is. */
async function importSession() {
  const file = await pickFile(SESSION_FILES);
  if (!file) return;
  const session = await readSession(await readPickedText(file));
  if (!session)
    return tell(
      "Couldn't read that file",
      "It needs a tag and a weight on each line. Send it to us and we'll teach Tavrel its layout.",
    );
  const { title, message } = sessionWords(session);
  const add = `Add ${session.weights.length}`;
  const answer = await choose(title, message, [{ label: 'Cancel', style: 'cancel' }, add]);
  if (answer === add && session.weights.length) await trySave(() => recordWeights(session.weights));
}

const SESSION_FILES = ['text/*', 'text/csv', 'public.comma-separated-values-text', '*/*'];

const styles = StyleSheet.create({
  header: { gap: 14 },
  average: { marginVertical: 4, fontWeight: '700', fontSize: 30, lineHeight: 38, color: colors.ink },
  none: { gap: 6 },
});
