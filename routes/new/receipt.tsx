import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import type { ReceiptReading } from '@/lib/link/papers/readings';
import { readingIn } from '@/lib/money/papers/papers';
import { newReceipt, RECEIPT, receiptNote, saveReceipt, whatReceiptLacks } from '@/lib/money/papers/receiptForm';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Live } from '@/ui/kit/Live';
import { Screen } from '@/ui/kit/Screen';
import { signedPad } from '@/ui/kit/signedPad';
import { Body, Small, Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import { askWhichBill } from '@/ui/money/papers/askWhichBill';
import { BillLines, linesIn } from '@/ui/money/papers/BillLines';
import { PaperPicture } from '@/ui/money/papers/PaperPicture';
import { useOthersPapers } from '@/ui/money/papers/useOthersPapers';
import { usePaper } from '@/ui/money/papers/usePaper';
import { colors, radius } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';

type Params = { photo?: string; prefill?: string };

/** Takes a receipt for what is paid already. */
export default function Receipt() {
  useOthersPapers();
  const { photo, prefill } = useLocalSearchParams<Params>();
  return (
    <Screen>
      <ReceiptForm key={`${photo} ${prefill}`} photo={photo} reading={readingIn<ReceiptReading>(prefill)} />
    </Screen>
  );
}

function ReceiptForm(opened: { photo?: string; reading?: ReceiptReading }) {
  const [start] = useState(newReceipt);
  const paper = usePaper(RECEIPT, start, opened);
  const { answers, busy, lines, photo, picked, typed } = paper;
  const snap = usePress(paper.snap);
  const note = paper.note ?? (paper.reading && receiptNote(lines));

  const save = async () => {
    const lack = whatReceiptLacks(answers);
    if (lack) return tell(...lack);
    const said = await askWhichBill(answers);
    if (await trySave(() => saveReceipt(answers, lines, photo, said))) router.back();
  };

  return (
    <>
      <Pressable
        role="button"
        aria-label={photo ? 'Photograph the receipt again' : undefined}
        onPress={() => snap('camera')}
        onLongPress={() => snap('library')}
        style={({ pressed }) => [styles.photo, pressed && styles.pressed]}
      >
        {photo ? (
          <PaperPicture address={photo.address} label="The receipt" height={220} />
        ) : (
          <>
            <Icon name="receipt" size={34} color={colors.ink} />
            <Text style={styles.tap}>Tap to photograph the receipt</Text>
            <Small style={styles.hold}>(hold to pick from your photos)</Small>
          </>
        )}
      </Pressable>
      <Live>{note && <Body style={[styles.note, busy && styles.waiting]}>{note}</Body>}</Live>
      <Field label="Supplier" placeholder="Askerdale Feeds" {...typed('supplier')} />
      <FieldPair>
        <Field label="Total, £" placeholder="280.70" keyboardType={signedPad} {...typed('total')} />
        <Field label="VAT, £" placeholder="46.79" keyboardType={signedPad} {...typed('vat')} />
      </FieldPair>
      <CategoryPicker kind="out" {...picked('category')} />
      <EnterprisePicker {...picked('enterprise')} />
      <DateField past label="Date" {...picked('spentAt')} />
      <BillLines {...linesIn(paper)} />
      <BigButton title={busy ? 'Reading…' : 'Save — filed'} disabled={busy} onPress={save} />
      <Small style={styles.end}>{onePhoto(usePack().livestock.assurance.recordsTitle)}</Small>
    </>
  );
}

const onePhoto = (records: string) =>
  `One photo, every record: the expense goes in the books, and any medicine, seed, fertiliser or spray on it goes in your ${records}. You check it first — Tovo drafts, you confirm.`;

const styles = StyleSheet.create({
  photo: {
    minHeight: 170,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    marginBottom: 18,
    backgroundColor: colors.surface,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: colors.flint,
    borderRadius: radius.card,
    overflow: 'hidden',
  },
  pressed: { opacity: 0.85 },
  tap: { fontSize: 17, fontWeight: '700', textAlign: 'center' },
  note: { marginBottom: 18, color: colors.pasture },
  waiting: { color: colors.flint },
  hold: { textAlign: 'center' },
  end: { marginTop: 12 },
});
