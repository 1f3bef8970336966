import { StyleSheet, View } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { fmtHours } from '@/lib/staff/figures';
import { wagesLine } from '@/lib/staff/months';
import type { Timesheets, WorkerTotal } from '@/lib/staff/timesheets';
import { archiveWorker, forgetWorker, unarchiveWorker } from '@/lib/store/staff/workers';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import type { Piece } from '@/ui/kit/pieces';
import { Row } from '@/ui/kit/Row';
import { Heading } from '@/ui/kit/text';
import { takeOut, trySave } from '@/ui/trySave';

/** What each worker did in all, and those who have left. */
export const totalsOf = ({ totals, gone }: Timesheets): Piece[] => [
  ...totals.map((total) => ({ key: `total ${total.worker}`, draw: () => <Total {...total} /> })),
  ...(gone.length ? [{ key: 'gone', draw: () => <Heading style={styles.heading}>No longer here</Heading> }] : []),
  ...gone.map((worker) => ({ key: `gone ${worker}`, draw: () => <Gone worker={worker} /> })),
];

const Total = ({ worker, ...sums }: WorkerTotal) => (
  <Card style={styles.card}>
    <Row title={worker} sub={`${fmtHours(sums.hours)} hours`} value={wagesLine(sums)} />
    <View style={styles.links}>
      <LinkLine title="Left the farm" label={`Left the farm: ${worker}`} onPress={() => askArchive(worker)} />
    </View>
  </Card>
);

const Gone = ({ worker }: { worker: string }) => (
  <Card style={styles.card}>
    <Row title={worker} />
    <View style={styles.links}>
      <LinkLine title="Back on" label={`Back on: ${worker}`} onPress={() => trySave(() => unarchiveWorker(worker))} />
      <LinkLine warns title="Delete" label={`Delete ${worker}`} onPress={() => askForget(worker)} />
    </View>
  </Card>
);

async function askArchive(worker: string) {
  const about =
    "They'll stop showing in the rota and the totals. Every hour they worked stays on file — you can't un-pay someone because they've moved on.";
  if (await isSure(`${worker} has left?`, about, 'They have left', 'Cancel'))
    await trySave(() => archiveWorker(worker));
}

async function askForget(worker: string) {
  const about =
    "They come off this list for good. The hours they worked stay in each month's wages — you have to keep those.";
  if (await isSure(`Delete ${worker}?`, about, 'Delete', 'Keep')) await takeOut(() => forgetWorker(worker));
}

const styles = StyleSheet.create({
  heading: { marginTop: 8 },
  card: { padding: 0 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32, paddingHorizontal: 16 },
});
