import { StyleSheet } from 'react-native';
import { readAmount } from '@/lib/base/readNumber';
import type { MoneyInAnswers } from '@/lib/money/papers/moneyInForm';
import { Card } from '@/ui/kit/Card';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Body, Heading } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

/** The figures of a milk statement. */
export function MilkFields({ form: { answers, picked, typed } }: { form: Form<MoneyInAnswers> }) {
  const [gross, litres] = [readAmount(answers.gross), readAmount(answers.litres)];
  const ppl = gross > 0 && litres > 0 ? ((gross * 100) / litres).toFixed(2) : '38.5';
  return (
    <Card style={styles.card}>
      <Heading>The milk</Heading>
      <Body style={styles.about}>
        Off the statement. Litres and the price per litre are what costings run on; leave any you don't have.
      </Body>
      <FieldPair>
        <Field label="Litres" placeholder="182000" {...NUMBER} {...typed('litres')} />
        <Field label="Pence a litre" placeholder={ppl} {...NUMBER} {...typed('pricePpl')} />
      </FieldPair>
      <FieldPair>
        <Field label="Butterfat %" placeholder="4.2" {...NUMBER} {...typed('butterfat')} />
        <Field label="Protein %" placeholder="3.4" {...NUMBER} {...typed('protein')} />
      </FieldPair>
      <FieldPair>
        <Field label="Cell count ('000)" placeholder="180" {...NUMBER} {...typed('scc')} />
        <Field label="Bactoscan ('000)" placeholder="20" {...NUMBER} {...typed('bactoscan')} />
      </FieldPair>
      <Field label="Base price, pence a litre (optional)" placeholder="36" {...NUMBER} {...typed('basePpl')} />
      <DateField label="Milk month ends (optional)" {...picked('periodTo')} />
    </Card>
  );
}

const NUMBER = { keyboardType: 'decimal-pad' } as const;

const styles = StyleSheet.create({ card: { marginBottom: 18 }, about: { marginTop: 4, marginBottom: 14 } });
