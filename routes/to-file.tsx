import { StyleSheet, View } from 'react-native';
import { copyLine, readToFile } from '@/lib/herd/filing/toFile';
import { markManyReported } from '@/lib/store/herd/reports';
import { DueReportCard } from '@/ui/herd/filing/DueReportCard';
import { HowToFile } from '@/ui/herd/filing/HowToFile';
import { PassportsToPost } from '@/ui/herd/filing/PassportsToPost';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading } from '@/ui/kit/text';
import { useCopied } from '@/ui/kit/useCopied';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** What the farm still owes the cattle register: reports of movements and deaths, and dead cattle's passports. */
export default function ToFile() {
  const records = useRecords(readToFile);
  const copying = useCopied();
  const { cattleRegister } = usePack().livestock;
  const { due = [], passports = [], isAgent = false, together = [] } = records.data ?? {};
  // The second of two quick taps on "I've filed this" would land on the next card's, and file what nobody did.
  const shown = [...due.map(({ id }) => id), '', ...passports.map(({ reportId }) => reportId)].join();
  return (
    <Settling moved={shown} style={styles.screen}>
      <ListScreen
        records={{ ...records, data: records.data?.due }}
        header={
          <View style={[styles.header, due.length + passports.length > 0 && styles.filled]}>
            {passports.length > 0 && <PassportsToPost passports={passports} {...copying} />}
            {due.length > 0 && (
              <>
                <HowToFile due={due} isAgent={isAgent} />
                <View style={styles.listHead}>
                  <Heading style={styles.count}>{`${due.length} to file`}</Heading>
                  <LinkLine
                    title={copying.copied === 'all' ? 'Copied' : 'Copy all'}
                    onPress={() => copying.copy('all', due.map(copyLine).join('\n'))}
                  />
                </View>
              </>
            )}
          </View>
        }
        empty={
          <Card style={styles.none}>
            <Icon name="farm" size={34} />
            <Heading style={styles.centred}>{`Nothing owed to ${cattleRegister}.`}</Heading>
            <Body style={styles.centred}>Every movement and death is reported.</Body>
          </Card>
        }
        footer={
          due.length > 1 && (
            <BigButton
              variant="ghost"
              title={`Mark all ${together.length} as filed`}
              onPress={() => trySave(() => markManyReported(together))}
              style={styles.all}
            />
          )
        }
      >
        {(report) => <DueReportCard report={report} {...copying} />}
      </ListScreen>
    </Settling>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  header: { gap: 12 },
  filled: { marginBottom: 12 },
  listHead: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  count: { flex: 1 },
  none: { alignItems: 'center', gap: 8, paddingVertical: 28 },
  centred: { textAlign: 'center' },
  all: { marginTop: 16 },
});
