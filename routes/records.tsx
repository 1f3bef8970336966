import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { viewPdf } from '@/lib/link/documents';
import type { RecordKind } from '@/lib/records/kinds';
import { recordsOverview, type RecordsOverview } from '@/lib/records/overview';
import { buildRecord } from '@/lib/records/pages';
import { Card } from '@/ui/kit/Card';
import { Coming } from '@/ui/kit/Coming';
import { Missing } from '@/ui/kit/Loaded';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { BigNumber, Body, Hint, Text } from '@/ui/kit/text';
import { KeepRight } from '@/ui/records/KeepRight';
import { RecordKinds } from '@/ui/records/RecordKinds';
import { colors } from '@/ui/theme';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

export default function Records() {
  const overview = useRecords(recordsOverview);
  const { busy, make } = useMaking<RecordKind>("Couldn't open the record");
  const { data, coming } = overview;
  const total = data && sum(data.counts);
  const { missingWho = 0, noCollector = 0, bse = 0, waiting = 0 } = data ?? {};
  const found = missingWho + noCollector; // none says nothing while records are still to come
  const view = (kind: RecordKind) =>
    make(kind, async () =>
      viewPdf(await buildRecord(kind), kind === 'register' ? 'holding-register' : `record-${kind}`),
    );
  return (
    <Screen style={styles.page}>
      {overview.failed && !data ? (
        <Missing {...overview} />
      ) : coming && !found ? (
        <Coming when={coming} />
      ) : (
        <Standing gaps={found} total={total} />
      )}
      {bse > 0 && (
        <Card style={styles.card}>
          <Text style={styles.amber}>{bse} over 48 months with no collector recorded</Text>
          <Body>
            Cattle over 48 months at death need an approved collector inside 24 hours and BSE sampling. Get the
            collector's paperwork on file.
          </Body>
        </Card>
      )}
      <RecordKinds
        counts={data?.counts}
        coming={!!coming}
        gaps={{ administration: missingWho > 0, fallen: noCollector > 0 }}
        busy={busy}
        onOpen={open}
        onView={view}
      />
      {waiting > 0 && (
        <Row
          card
          title={
            <Text style={styles.amber}>
              {fmtCount(waiting, 'seed, fertiliser or spray line')} on emailed bills to check ›
            </Text>
          }
          sub="They go in the records when you say the bill is right."
          onPress={() => router.push('/ledger?kind=bills&show=check')}
        />
      )}
      <KeepRight noCollector={noCollector} />
      {missingWho > 0 && (
        <Hint>
          {`${fmtCount(missingWho, 'treatment')} with no “who gave it” or “why” — both are required columns. They show as an amber dash on the printout; write them in by hand before an assessment.`}
        </Hint>
      )}
    </Screen>
  );
}

/** What an assessor would pick up; where that is nothing, how much there is to show. */
const Standing = ({ gaps, total = '—' }: { gaps: number; total?: number | '—' }) => (
  <View>
    <BigNumber style={gaps > 0 && styles.gaps}>{gaps || total}</BigNumber>
    <Body>
      {gaps
        ? `gap${gaps === 1 ? '' : 's'} an assessor would pick up`
        : 'entries on file, nothing sent anywhere — you show them when asked'}
    </Body>
  </View>
);

const sum = (counts: RecordsOverview['counts']) => Object.values(counts).reduce((all, count) => all + count, 0);

const open = (kind: RecordKind) => router.push(kind === 'register' ? '/register' : `/record-view?kind=${kind}`);

const styles = StyleSheet.create({
  page: { gap: 14 },
  card: { gap: 6 },
  amber: { fontWeight: '800', fontSize: 16, color: colors.twine },
  gaps: { color: colors.twine },
});
