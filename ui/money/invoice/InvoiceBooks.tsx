import { StyleSheet, View } from 'react-native';
import { fmtQty } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import { tell } from '@/lib/device/dialogs';
import { NO_FIELD, whatFieldLacks, withoutField, type FieldDraft } from '@/lib/money/invoice/invoiceForm';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading, Hint, Label, Small } from '@/ui/kit/text';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import type { Invoice } from './useInvoice';

/** Where an invoice goes in the books, and what else is to be printed on it. */
export function InvoiceBooks(invoice: Invoice) {
  const { answers, answer, typed, soFar } = invoice;
  const { category, enterprise } = soFar.books;
  const note = guessNote(invoice);
  return (
    <>
      <Card style={styles.card}>
        <CategoryPicker
          kind="in"
          label="In your books, this is"
          value={category}
          onChange={(category) => answer({ books: { category, enterprise } })}
        />
        {note && <Small style={styles.guess}>{note}</Small>}
        <EnterprisePicker value={enterprise} onChange={(enterprise) => answer({ books: { category, enterprise } })} />
      </Card>
      <View style={styles.extra}>
        <Heading>Anything to add?</Heading>
        <Hint style={styles.optional}>All optional.</Hint>
      </View>
      <Field
        multiline
        label="Notes on the invoice (optional)"
        placeholder="Moisture and weighbridge tickets available on request."
        {...typed('note')}
      />
      {answers.jobOpen ? (
        <Job {...invoice} />
      ) : (
        <LinkLine
          title="Contract work? Add their address, dates and fields ›"
          onPress={() => answer({ jobOpen: true })}
        />
      )}
    </>
  );
}

function guessNote({ answers, soFar: { books, customer } }: Invoice) {
  if (answers.books) return null;
  if (!books.category) return "Tavrel can't tell from the lines what this is. Pick one.";
  return books.from === 'lines'
    ? "Picked from what's on the invoice. Tap another if it's wrong."
    : `The same as your last invoice to ${customer.name}. Tap another if it's wrong.`;
}

function Job(invoice: Invoice) {
  const { answers, answer, typed, soFar } = invoice;
  return (
    <Card style={styles.job}>
      <Label>The job</Label>
      <Body style={styles.why}>
        All optional. Printed above the lines so the farm office can check it against their own records.
      </Body>
      <Field
        multiline
        label="Their address (optional)"
        placeholder={'Estate Office\nHollin Hall, Askerdale'}
        value={answers.address ?? soFar.customer.address}
        onChangeText={(address) => answer({ address })}
      />
      <FieldPair>
        <Field
          label="Work started"
          placeholder="12/08/2026"
          keyboardType="numbers-and-punctuation"
          {...typed('workFrom')}
        />
        <Field label="Finished" placeholder="19/08/2026" keyboardType="numbers-and-punctuation" {...typed('workTo')} />
      </FieldPair>
      <Settling moved={answers.fields.length}>
        {answers.fields.map((field, i) => (
          <Row
            key={i}
            title={field.name}
            sub={describe(field)}
            end={<RemoveLine onPress={() => answer((was) => withoutField(was, field.name))} />}
            style={styles.field}
          />
        ))}
        {answers.newField ? (
          <NewField {...invoice} field={answers.newField} />
        ) : (
          <LinkLine
            icon="record"
            title={answers.fields.length ? 'Another field' : 'Add a field'}
            onPress={() => answer({ newField: NO_FIELD })}
          />
        )}
      </Settling>
    </Card>
  );
}

const describe = ({ parcelRef, crop, hectares }: FieldDraft) => {
  const area = readAmount(hectares) > 0 && `${fmtQty(readAmount(hectares), 'ha')} ha`;
  return [parcelRef.trim(), crop.trim(), area].filter(Boolean).join(' · ') || 'No details';
};

function NewField({ answers: { fields }, answer, field }: Invoice & { field: FieldDraft }) {
  const box = (name: keyof FieldDraft) => ({
    value: field[name],
    onChangeText: (text: string) => answer((was) => ({ newField: { ...(was.newField ?? field), [name]: text } })),
  });
  const add = async () => {
    const lack = whatFieldLacks(field, fields);
    if (lack) return tell(...lack);
    answer((was) => ({ fields: [...was.fields, { ...field, name: field.name.trim() }], newField: undefined }));
  };
  return (
    <View style={styles.newField}>
      <Field label="Field name" placeholder="Long Meadow" autoCapitalize="words" {...box('name')} />
      <FieldPair>
        <Field label="Parcel ref" placeholder="SE1234 5678" autoCapitalize="characters" {...box('parcelRef')} />
        <Field label="Hectares" placeholder="24.60" keyboardType="decimal-pad" {...box('hectares')} />
      </FieldPair>
      <Field label="Crop (optional)" placeholder="Winter wheat" {...box('crop')} />
      <Pair>
        <BigButton half title="Add field" onPress={add} />
        <BigButton half variant="ghost" title="Cancel" onPress={() => answer({ newField: undefined })} />
      </Pair>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { marginBottom: 18, paddingBottom: 4 },
  guess: { marginBottom: 14 },
  extra: { marginBottom: 14 },
  optional: { marginTop: 2 },
  job: { marginTop: 4 },
  why: { marginTop: 6, marginBottom: 14 },
  field: { marginHorizontal: -16, paddingRight: 16 },
  newField: { marginTop: 12 },
});
