import { StyleSheet, View } from 'react-native';
import { isUnread, readNumber } from '@/lib/base/readNumber';
import { askText, choose, isSure } from '@/lib/device/dialogs';
import { addUp, fmtHours, fmtWages, wageOf } from '@/lib/staff/figures';
import { approve, binShift, type Waiting } from '@/lib/staff/timesheets';
import type { ShiftRecord } from '@/lib/store/staff/shifts';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import type { Piece } from '@/ui/kit/pieces';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { takeOut, trySave } from '@/ui/trySave';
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
  const { worker, workedOn, hours, rate, note } = shift;
  return (
    <CardPart place="middle">
      <View style={styles.shift}>
        <Body style={styles.day}>{`${workedOn} — ${hours} hours`}</Body>
        <Small>{rate === null ? 'No rate yet' : `${fmtWages(rate)} an hour: ${fmtWages(hours * rate)}`}</Small>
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
  const without = shifts.filter(({ rate }) => rate === null);
  const rate = without.length ? await askRate(worker, without, lastRate) : '';
  if (rate === null) return;
  const ids = shifts.map(({ id }) => id);
  await trySave(() => approve(worker, ids, rate));
}

/** What was typed, which may be nothing; null where the farmer thinks better of it. */
async function askRate(worker: string, shifts: readonly ShiftRecord[], lastRate: number | null) {
  const days = shifts.length === 1 ? 'A day has' : `${shifts.length} days have`;
  const about = `${days} no rate yet. Leave it empty if you’d rather not say.`;
  const typed = await askText(`What does ${worker} get an hour?`, about, String(lastRate ?? ''), 'number');
  const rate = readNumber(typed);
  if (rate === null || rate === lastRate || isUnread(typed)) return typed;
  // 1221 is soon typed for 12.21, and goes for all these days.
  const pay = addUp(shifts.map((shift) => wageOf({ ...shift, rate })));
  const hours = addUp(shifts.map((shift) => shift.hours));
  const words = [`${fmtWages(rate)} an hour?`, `${fmtHours(hours)} hours come to ${fmtWages(pay)}.`] as const;
  return (await choose(...words, [{ label: 'Cancel', style: 'cancel' }, 'Approve'])) === 'Approve' ? typed : null;
}

async function askBin(shift: ShiftRecord) {
  const about = `${shift.hours} hours on ${shift.workedOn} for ${shift.worker}.`;
  const silent = 'Binning it tells them nothing — have a word first.';
  if (await isSure('Not right?', `${about} ${silent}`, 'Bin it', 'Leave it')) await takeOut(() => binShift(shift));
}

const styles = StyleSheet.create({
  about: { gap: 4, marginTop: 8 },
  shift: { paddingHorizontal: 16, paddingTop: 12 },
  day: { fontWeight: '700', color: colors.ink },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32 },
});
