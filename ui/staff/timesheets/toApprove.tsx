import { StyleSheet, View } from 'react-native';
import { askText, isSure } from '@/lib/device/dialogs';
import { fmtHours } from '@/lib/staff/figures';
import { approve, binShift, type Waiting } from '@/lib/staff/timesheets';
import type { ShiftRecord } from '@/lib/store/staff/shifts';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import type { Piece } from '@/ui/kit/pieces';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { CardPart } from './CardPart';

/** The hours that staff put down themselves, a card for each of them. */
export const toApprove = (waiting: readonly Waiting[]): Piece[] =>
  waiting.length ? [{ key: 'to approve', draw: () => <About /> }, ...waiting.flatMap(cardOf)] : [];

const About = () => (
  <View style={styles.about}>
    <Heading>To approve</Heading>
    <Body>Hours your staff put down on their own phones. Check them and tap.</Body>
  </View>
);

const cardOf = ({ worker, hours, shifts, lastRate }: Waiting): Piece[] => [
  {
    key: `waiting ${worker}`,
    draw: () => (
      <CardPart place="first">
        <Row title={worker} value={`${fmtHours(hours)} hours`} />
      </CardPart>
    ),
  },
  ...shifts.map((shift) => ({
    key: `waiting ${shift.id}`,
    draw: () => <WaitingShift shift={shift} lastRate={lastRate} />,
  })),
  {
    key: `approve ${worker}`,
    draw: () => (
      <CardPart padded place="last">
        <BigButton
          title={`Approve all ${shifts.length}`}
          aria-label={`Approve all ${shifts.length} of ${worker}`}
          onPress={() => askApprove(shifts, lastRate)}
        />
      </CardPart>
    ),
  },
];

function WaitingShift({ shift, lastRate }: { shift: ShiftRecord; lastRate: number | null }) {
  const { worker, workedOn, hours, note } = shift;
  return (
    <CardPart place="middle">
      <View style={styles.shift}>
        <Body style={styles.day}>{`${workedOn} — ${hours} hours`}</Body>
        {note ? <Small>{note}</Small> : null}
        <View style={styles.links}>
          <LinkLine
            title="Approve"
            label={`Approve ${worker}, ${workedOn}`}
            onPress={() => askApprove([shift], lastRate)}
          />
          <LinkLine warns title="Bin" label={`Bin ${worker}, ${workedOn}`} onPress={() => askBin(shift)} />
        </View>
      </View>
    </CardPart>
  );
}

/** Approves a worker's days. Where some came without a rate, that is asked for once. */
async function askApprove(shifts: readonly ShiftRecord[], lastRate: number | null) {
  const { worker } = shifts[0]!;
  const without = shifts.filter(({ rate }) => rate === null).length;
  const about = `${without === 1 ? 'A day has' : `${without} days have`} no rate yet. Leave it empty if you’d rather not say.`;
  const rate = without
    ? await askText(`What does ${worker} get an hour?`, about, String(lastRate ?? ''), 'number')
    : '';
  if (rate === null) return;
  const ids = shifts.map(({ id }) => id);
  await trySave(() => approve(worker, ids, rate));
}

async function askBin(shift: ShiftRecord) {
  const about = `${shift.hours} hours on ${shift.workedOn} for ${shift.worker}.`;
  const silent = 'Binning it tells them nothing — have a word first.';
  if (await isSure('Not right?', `${about} ${silent}`, 'Bin it', 'Leave it')) await trySave(() => binShift(shift));
}

const styles = StyleSheet.create({
  about: { gap: 4, marginTop: 8 },
  shift: { paddingHorizontal: 16, paddingTop: 12 },
  day: { fontWeight: '700', color: colors.ink },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32 },
});
