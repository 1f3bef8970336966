import { StyleSheet, View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { blankLine, isMeasured, netOf, TAX, type InvoiceLineDraft } from '@/lib/money/invoice/invoiceLines';
import { CLOSED, isBlank, isNewJob, pickFor, rateToSave, whatRateLacks } from '@/lib/money/invoice/invoiceRates';
import { addJobRate } from '@/lib/store/land/jobRates';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Settling } from '@/ui/kit/Settling';
import { signedPad } from '@/ui/kit/signedPad';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { PER, SavedJobs } from './SavedJobs';
import type { Invoice } from './useInvoice';

/** What an invoice is for, line by line. */
export function InvoiceLines(invoice: Invoice) {
  const { answers, answer, vatPct } = invoice;
  const more = () => answer(({ lines }) => ({ lines: [...lines, blankLine(vatPct, lines.at(-1)?.field)] }));
  const { lines, pickingFor, tap, rate, rateOpen } = answers;
  return (
    <Settling moved={[lines.length, pickingFor, tap, rate?.id, rateOpen].join()}>
      {lines.map((line, i) => (
        <View key={i} style={i > 0 && styles.ruled}>
          <Line invoice={invoice} line={line} i={i} />
        </View>
      ))}
      <LinkLine icon="record" title="Another line" onPress={more} />
    </Settling>
  );
}

type Props = { invoice: Invoice; line: InvoiceLineDraft; i: number };

function Line(props: Props) {
  const { invoice, line, i } = props;
  const { answers, answer, vatPct } = invoice;
  const change = (changes: Partial<InvoiceLineDraft>) => invoice.setLine(i, changes);
  if (answers.pickingFor === i) return <SavedJobs invoice={invoice} i={i} />;
  if (isBlank(line) && !line.typing) return <Start {...props} />;

  const remove = () =>
    answer(({ lines }) => ({
      ...CLOSED, // the places of the lines behind it change
      savedFrom: undefined,
      lines: lines.length > 1 ? lines.filter((_, at) => at !== i) : [blankLine(vatPct)],
    }));
  const fields = answers.fields.filter(({ name }) => name.trim());
  return (
    <>
      <View style={styles.actions}>
        {!line.measuring && <LinkLine title="Edit" onPress={() => change({ measuring: true })} />}
        <CrossButton label={`Remove item ${i + 1}`} onPress={remove} />
      </View>
      <Boxes {...props} />
      {line.measuring && (
        <>
          <FieldPair>
            <Field
              label="How many"
              keyboardType="decimal-pad"
              value={line.qty}
              onChangeText={(qty) => change({ qty })}
            />
            <Field
              label="Rate £"
              keyboardType="decimal-pad"
              value={line.rate}
              onChangeText={(rate) => change({ rate })}
            />
          </FieldPair>
          <ChipRow scroll label="Per" options={PER} value={line.unit} onPress={(unit) => change({ unit })} />
          <BigButton variant="ghost" title="Done" onPress={() => change({ measuring: false })} style={styles.done} />
        </>
      )}
      <ForNextTime {...props} />
      <Detail {...props} />
      {fields.length > 0 && (
        <ChipRow
          label="Which field"
          options={[
            { key: '', label: 'Across the holding' },
            ...fields.map(({ name }) => ({ key: name, label: name })),
          ]}
          value={line.field}
          onPress={(field) => change({ field })}
        />
      )}
    </>
  );
}

const Start = ({ invoice, line, i }: Props) => (
  <View style={styles.start}>
    <BigButton
      title={invoice.rates.length ? 'Pick a saved job' : 'Save a job and rate'}
      onPress={() => invoice.answer((was) => pickFor(was, i, invoice.rates.length > 0, invoice.vatPct))}
    />
    <BigButton
      variant="ghost"
      title="Create a new job"
      onPress={() => invoice.setLine(i, { typing: true, measuring: true, vatPct: line.vatPct || invoice.vatPct })}
    />
  </View>
);

function Boxes({ invoice, line, i }: Props) {
  const { scheme, soFar } = invoice;
  const measured = isMeasured(line);
  return (
    <>
      <Field
        label={i ? `Item ${i + 1}` : 'Item'}
        placeholder="Hedge cutting"
        value={line.description}
        onChangeText={(description) => invoice.setLine(i, { description })}
      />
      <FieldPair>
        <Field
          label="£"
          placeholder="210"
          keyboardType={signedPad}
          editable={!measured}
          value={measured ? netOf(line).toFixed(2) : line.amount}
          onChangeText={(amount) => invoice.setLine(i, { amount })}
          style={measured && styles.workedOut}
        />
        {soFar.taxed && (
          <Field
            label={TAX[scheme].box}
            placeholder="0"
            keyboardType="decimal-pad"
            value={line.vatPct}
            onChangeText={(vatPct) => invoice.setLine(i, { vatPct, pctTyped: true })}
          />
        )}
      </FieldPair>
    </>
  );
}

function ForNextTime({ invoice, line, i }: Props) {
  const { answers, answer, rates, scheme } = invoice;
  if (answers.savedFrom === i) return <Body style={styles.saved}>Saved — it's in your list now</Body>;
  if (!isNewJob(line, rates)) return null;
  const { description, rate, unit, vatPct } = line;
  const save = async () => {
    const job = { job: description, rate, unit, vat: vatPct };
    const lack = whatRateLacks(job, scheme);
    if (lack) return tell(...lack);
    if (await trySave(() => addJobRate(rateToSave(job)))) answer({ savedFrom: i });
  };
  return <LinkLine title="+ Save this job for next time" onPress={save} />;
}

function Detail({ invoice, line, i }: Props) {
  const change = (changes: Partial<InvoiceLineDraft>) => invoice.setLine(i, changes);
  if (line.showDetail || line.detail)
    return (
      <Field
        label="Detail on the invoice (optional)"
        placeholder="Flail cutter, inc. operator"
        value={line.detail}
        onChangeText={(detail) => change({ detail })}
      />
    );
  if (line.detailAsked || !line.description.trim() || netOf(line) <= 0) return null;
  return (
    <Card style={styles.card}>
      <Heading>Add a detail line?</Heading>
      <Body>A bit more about the job — it sits under it on the invoice.</Body>
      <Pair>
        <BigButton half title="Yes" onPress={() => change({ showDetail: true, detailAsked: true })} />
        <BigButton half variant="ghost" title="No" onPress={() => change({ detailAsked: true })} />
      </Pair>
    </Card>
  );
}

const styles = StyleSheet.create({
  ruled: { marginTop: 14, paddingTop: 14, borderTopWidth: 1, borderTopColor: colors.track },
  start: { gap: 10, marginBottom: 6 },
  actions: { flexDirection: 'row', justifyContent: 'flex-end', alignItems: 'center', gap: 26 },
  workedOut: { backgroundColor: colors.well },
  done: { marginTop: 12, marginBottom: 14 },
  saved: { marginBottom: 12, color: colors.pasture, fontWeight: '700' },
  card: { gap: 12, marginVertical: 8 },
});
