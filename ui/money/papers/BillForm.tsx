import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { choose, isSure, tell } from '@/lib/device/dialogs';
import type { BillReading } from '@/lib/link/papers/readings';
import {
  aboutDeleting,
  answersOf,
  BILL,
  billNote,
  type billToChange,
  changeBill,
  twiceQuestion,
  isWorkedOut,
  newBill,
  notAfterDue,
  removeBill,
  saveBill,
  whatBillLacks,
} from '@/lib/money/papers/billForm';
import { NO_LINES } from '@/lib/money/papers/papers';
import type { BillRecord } from '@/lib/store/money/bills';
import { getVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { signedPad } from '@/ui/kit/signedPad';
import { Body, Label, Small } from '@/ui/kit/text';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { BillLines, linesIn } from './BillLines';
import { PaperPicture } from './PaperPicture';
import { usePaper } from './usePaper';

type Props = {
  /** A kept bill to change, as it is by now: null once it is gone. */
  change?: { billId: string; bill: Awaited<ReturnType<typeof billToChange>> };
  photo?: string;
  reading?: BillReading;
};

/** A bill to pay: photographed, read and checked, or typed in. */
export function BillForm({ change, photo: taken, reading }: Props) {
  const [last, setLast] = useState(change?.bill);
  if (change?.bill && change.bill !== last) setLast(change.bill);
  const [wasTwice] = useState(!!last?.isTwice);
  const [empty] = useState(newBill);
  const paper = usePaper(BILL, last ? answersOf(last) : empty, { photo: taken, reading });
  const { busy, picked, typed, snap } = paper;
  const answers = change ? paper.answers : notAfterDue(paper.answers, paper.changes);
  const isRegistered = useRecords(getVatScheme).data === 'registered';
  const photo = paper.photo ?? (last?.photoUri ? { address: last.photoUri } : undefined);
  const workedOut = !!paper.reading && isWorkedOut(paper.reading) && paper.own.dueDate === undefined;
  const note =
    paper.note ??
    (paper.reading && billNote(paper.reading, answers.dueDate, workedOut)) ??
    (change && !last && `That bill's gone. ${GONE}`);

  const save = async () => {
    const lack = whatBillLacks(answers, isRegistered);
    if (lack) return tell(...lack);
    const there = change ? null : await twiceQuestion(answers).catch(() => null); // the save itself tells what is wrong
    if (there && !(await isSure(...there, "It's another one", 'Go back'))) return;
    const saved = await trySave(() =>
      change ? changeBill(change.billId, paper.changes, paper.photo) : saveBill(answers, paper.lines, paper.photo),
    );
    if (saved && (saved.result || (await saveAnew()))) router.back();
  };
  const saveAnew = async () => {
    const answer = await choose("That bill's gone", GONE, [{ label: "Don't save", style: 'cancel' }, 'Save as new']);
    return answer === 'Save as new' && trySave(() => saveBill(answers, NO_LINES, photo));
  };
  const remove = async (bill: BillRecord) => {
    const title = `Delete ${answers.payee.trim() || 'this bill'}?`;
    const about = await aboutDeleting(bill, FOR_GOOD, wasTwice);
    if ((await isSure(title, about, 'Delete')) && (await trySave(() => removeBill(bill.id)))) router.back();
  };

  return (
    <>
      {photo ? (
        <View style={styles.photo}>
          <PaperPicture address={photo.address} label="The bill" height={200} />
          <LinkLine title="Take another" disabled={busy} onPress={() => snap('camera')} />
        </View>
      ) : (
        <View style={styles.photo}>
          <BigButton title="Photograph the bill" disabled={busy} onPress={() => snap('camera')} />
          <LinkLine title="Choose from photos" disabled={busy} onPress={() => snap('library')} />
          <Label>Or type it in</Label>
        </View>
      )}
      {note && (
        <Card style={styles.note}>
          <Icon name="wand" size={22} color={colors.ink} />
          <Live role="status" style={styles.words}>
            <Body>{note}</Body>
          </Live>
        </Card>
      )}
      <Field label="Who's owed" placeholder="Askerdale Feeds" {...typed('payee')} />
      <FieldPair>
        <Field label="Amount, £ (optional)" placeholder="1240.00" keyboardType={signedPad} {...typed('amount')} />
        {isRegistered && <Field label="VAT in it, £" placeholder="206.67" keyboardType={signedPad} {...typed('vat')} />}
      </FieldPair>
      <DateField past label="Date on the bill" {...picked('billedOn')} value={answers.billedOn} />
      <DateField
        uk
        label={workedOut ? 'Due date (worked out — check it)' : 'Due date'}
        years={[2024, 2030]}
        {...picked('dueDate')}
      />
      <CategoryPicker kind="out" {...picked('category')} />
      <EnterprisePicker {...picked('enterprise')} />
      {!change && <BillLines {...linesIn(paper)} />}
      <BigButton title={change ? 'Save the change' : "Save — I'll be reminded"} disabled={busy} onPress={save} />
      {change && last && (
        <BigButton variant="ghost" title="Delete this bill" onPress={() => remove(last)} style={styles.remove} />
      )}
      <Small style={styles.end}>
        Due and overdue bills appear on your Home screen — nothing gets missed, nothing gets paid twice.
      </Small>
    </>
  );
}

const GONE = "It was deleted on another phone, so there's nothing left to change. You can save it as a new bill.";
const FOR_GOOD = "It comes off the books and every phone on the farm. This can't be undone.";

const styles = StyleSheet.create({
  photo: { marginBottom: 18 },
  note: { flexDirection: 'row', gap: 12, marginBottom: 18 },
  words: { flex: 1, color: colors.ink },
  remove: { marginTop: 12 },
  end: { marginTop: 12 },
});
