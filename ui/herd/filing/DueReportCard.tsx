import { StyleSheet, View } from 'react-native';
import { copyLine, whatHappened } from '@/lib/herd/filing/toFile';
import { markReported, type DueReport } from '@/lib/store/herd/reports';
import { openAnimal } from '@/ui/herd/herdLook';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { TagNo } from '@/ui/kit/TagNo';
import { Body } from '@/ui/kit/text';
import type { Copying } from '@/ui/kit/useCopied';
import { trySave } from '@/ui/trySave';
import { DueLine } from './DueLine';

/** A movement or death that the cattle register has yet to hear of. The animal's own page takes it back. */
export const DueReportCard = ({ report, copied, copy }: Copying & { report: DueReport }) => (
  <Card style={styles.card}>
    <View style={styles.head}>
      <View style={styles.words}>
        <TagNo tag={report.animalTag} />
        <Body>{whatHappened(report)}</Body>
        <DueLine todo="Due" daysLeft={report.daysLeft} dueDate={report.dueDate} />
      </View>
      <LinkLine title={copied === report.id ? 'Copied' : 'Copy'} onPress={() => copy(report.id, copyLine(report))} />
    </View>
    <BigButton variant="ghost" title="I've filed this" onPress={() => trySave(() => markReported(report.id))} />
    {report.hasLeft && report.kind !== 'movement_on' && (
      <LinkLine title="Recorded by mistake? ›" onPress={() => openAnimal(report.animalId!)} />
    )}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 10 },
  head: { flexDirection: 'row', gap: 12 },
  words: { flex: 1, gap: 2 },
});
