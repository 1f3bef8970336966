import { router, useLocalSearchParams } from 'expo-router';
import { StyleSheet } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import { isSure, tell } from '@/lib/device/dialogs';
import type { MoneyInReading } from '@/lib/link/papers/readings';
import { inCategory } from '@/lib/money/categories';
import {
  asksForVat,
  newMoneyIn,
  fromReading,
  fromStatement,
  isSale,
  whatLooksWrong,
  whatMoneyInLacks,
  saveMoneyIn,
  type MoneyInAnswers,
} from '@/lib/money/papers/moneyInForm';
import { readingIn } from '@/lib/money/papers/papers';
import { getMilk, type MilkSource } from '@/lib/store/money/milk';
import { getVatScheme, type VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body, Small } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import { AlreadyIn } from '@/ui/money/papers/AlreadyIn';
import { askWhichStatement } from '@/ui/money/papers/askWhichStatement';
import { MilkFields } from '@/ui/money/papers/MilkFields';
import { useOthersPapers } from '@/ui/money/papers/useOthersPapers';
import { trySave } from '@/ui/trySave';
import { useOnReturn, useRecords } from '@/ui/useRecords';

type Params = { prefill?: string; milkId?: string; category?: string };

/** Money that came in other than by the farm's own invoices. */
export default function MoneyIn() {
  useOthersPapers();
  const { prefill, milkId, category } = useLocalSearchParams<Params>();
  const reading = readingIn<MoneyInReading>(prefill);
  // The form waits for the scheme: a box for the VAT that came later would move what is being pressed.
  const scheme = useRecords(getVatScheme);
  return (
    <Screen>
      <Loaded records={scheme}>
        {(vatScheme) =>
          milkId ? (
            <Statement milkId={milkId} vatScheme={vatScheme} />
          ) : reading && Object.keys(reading).length ? (
            <Form
              start={fromReading(reading)}
              source="photo"
              message="Read it. Check the details, then save."
              vatScheme={vatScheme}
            />
          ) : (
            <Form start={newMoneyIn(category === 'milk' ? category : undefined)} vatScheme={vatScheme} />
          )
        }
      </Loaded>
      <AlreadyIn />
    </Screen>
  );
}

/** A milk statement that came by e-mail. The form waits for it: saved without its figures it would lose them. */
const Statement = ({ milkId, vatScheme }: { milkId: string; vatScheme: VatScheme }) => (
  <Loaded records={useOnReturn(getMilk, milkId)}>
    {(milk) => (
      <Form
        start={milk ? fromStatement(milk) : newMoneyIn('milk')}
        milkId={milkId}
        source="email"
        vatScheme={vatScheme}
        message={milk && 'Read off the email. Check the figures, then save it into the books.'}
      />
    )}
  </Loaded>
);

type Props = {
  start: MoneyInAnswers;
  vatScheme: VatScheme;
  message?: string | null;
  milkId?: string;
  source?: MilkSource;
};

function Form({ start, vatScheme, message, milkId, source }: Props) {
  const form = useAnswers(start);
  const { answers, picked, typed } = form;
  const { category } = answers;
  const sale = isSale(category);
  const [gross, deductions] = [readAmount(answers.gross), readAmount(answers.deductions)];
  const { note } = inCategory(category);

  const save = async () => {
    const missing = whatMoneyInLacks(answers, vatScheme);
    if (missing) return tell(...missing);
    const odd = await whatLooksWrong(answers, milkId).catch(() => null); // the save itself tells what is wrong
    if (odd && !(await isSure(...odd, 'Go back'))) return;
    const bookedId = milkId && (await askWhichStatement(milkId, answers));
    if (bookedId === null) return;
    if (await trySave(() => saveMoneyIn(answers, { milkId, bookedId, source }))) router.back();
  };

  return (
    <>
      {message && (
        <Card style={styles.card}>
          <Body>{message}</Body>
        </Card>
      )}
      <CategoryPicker kind="in" {...picked('category')} />
      <Field
        label={sale ? 'Who paid — market, dairy, merchant' : 'Who paid'}
        placeholder={category === 'milk' ? 'Severn Dairies' : sale ? 'Hereford Market' : 'Rural Payments Agency'}
        {...typed('payer')}
      />
      <FieldPair>
        <Field label={sale ? 'What they made, £' : 'Amount, £'} placeholder="5000" {...MONEY} {...typed('gross')} />
        {sale && <Field label="What came off, £" placeholder="180" {...MONEY} {...typed('deductions')} />}
      </FieldPair>
      {sale && gross > 0 && deductions > 0 && (
        <Small style={styles.banked}>
          {`${fmtMoney(gross - deductions)} in the bank. The ${fmtMoney(deductions)} commission and haulage goes in as a cost.`}
        </Small>
      )}
      {category === 'milk' && <MilkFields form={form} />}
      {asksForVat(category, vatScheme) && (
        <Field label="VAT on it, £ (usually none)" placeholder="0" {...MONEY} {...typed('vat')} />
      )}
      <DateField label="Date" {...picked('day')} />
      <EnterprisePicker {...picked('enterprise')} />
      <Field label="Note (optional)" placeholder="12 store bullocks" {...typed('note')} />
      {note && (
        <Card style={styles.card}>
          <Body>{note}</Body>
        </Card>
      )}
      <BigButton title="Save — into the books" onPress={save} />
    </>
  );
}

const MONEY = { keyboardType: 'decimal-pad' } as const;

const styles = StyleSheet.create({
  card: { marginBottom: 18 },
  banked: { marginTop: -6, marginBottom: 18 },
});
