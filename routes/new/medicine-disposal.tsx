import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { aboutPurchase, lastBought, saveDisposal, WAYS_OUT, type DisposalAnswers } from '@/lib/health/medicineForms';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Missing } from '@/ui/kit/Loaded';
import { named } from '@/ui/kit/named';
import { OptionCards } from '@/ui/kit/OptionCards';
import { Screen } from '@/ui/kit/Screen';
import { Body, Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

type Answers = DisposalAnswers & {
  /** The purchase that the name, batch and bottle were taken from. */
  picked: string | null;
  isElsewhere: boolean;
};

/** Puts one medicine got rid of into the disposal record. */
export default function MedicineDisposal() {
  const bought = useRecords(medicinePurchases);
  const medicines = lastBought(bought.data ?? []);
  const { answers, answer, picked, typed } = useAnswers<Answers>(() => ({
    product: '',
    batch: '',
    bottleNo: '',
    quantity: '',
    disposedAt: todayHere(),
    route: '',
    picked: null,
    isElsewhere: false,
  }));

  const pick = (id: string) => {
    const { product = '', batch, bottleNo } = medicines.find((medicine) => medicine.id === id) ?? {};
    answer(
      answers.picked === id ? { picked: null } : { picked: id, product, batch: batch ?? '', bottleNo: bottleNo ?? '' },
    );
  };

  const send = (way: string) =>
    answer((was) =>
      way !== ELSEWHERE
        ? { route: way, isElsewhere: false }
        : { route: was.isElsewhere ? was.route : '', isElsewhere: true },
    );

  const save = async () => {
    if (!answers.product.trim())
      return tell('Which medicine?', 'Pick it from what you bought, or put the name as it is on the bottle.');
    if (await trySave(() => saveDisposal(answers))) router.back();
  };

  return (
    <Screen>
      {bought.failed && !bought.loaded && <Missing {...bought} />}
      {medicines.length > 0 && (
        <>
          <Label style={styles.label}>Which medicine?</Label>
          <OptionCards
            options={medicines.map((medicine) => ({
              key: medicine.id,
              title: medicine.product,
              sub: aboutPurchase(medicine),
            }))}
            value={answers.picked}
            onChange={pick}
          />
          <Body style={styles.other}>Not there? Put it in below.</Body>
        </>
      )}
      <Field
        label="Name of medicine"
        placeholder="Alamycin LA 300"
        value={answers.product}
        onChangeText={(product) => answer({ product, picked: null })}
      />
      <FieldPair>
        <Field label="Batch" placeholder="B2241" autoCapitalize="characters" {...typed('batch')} />
        <Field label="Bottle no." placeholder="3" {...typed('bottleNo')} />
      </FieldPair>
      <Field label="How much went" placeholder="Half a bottle, about 50ml" {...typed('quantity')} />
      <DateField past label="Date" {...picked('disposedAt')} />
      <Label>Where did it go?</Label>
      <Chips options={WAYS} value={answers.isElsewhere ? ELSEWHERE : answers.route} onChange={send} />
      {answers.isElsewhere && (
        <Field autoFocus label="Where it went" placeholder="Back to Marches Vets" {...typed('route')} />
      )}
      <BigButton title="Save — into the disposal record" onPress={save} style={styles.save} />
    </Screen>
  );
}

const ELSEWHERE = 'Somewhere else';
const WAYS = [...WAYS_OUT, ELSEWHERE].map(named);

const styles = StyleSheet.create({
  label: { marginBottom: 8 },
  other: { marginBottom: 18 },
  save: { marginTop: 8 },
});
