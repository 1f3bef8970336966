import { StyleSheet, View } from 'react-native';
import { fmtMoney, fmtRate, unitLabel, UNITS } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import { isSure, tell } from '@/lib/device/dialogs';
import { priceOf, TAX } from '@/lib/money/invoice/invoiceLines';
import {
  changeRate,
  CLOSED,
  closeRateForm,
  howMany,
  jobTax,
  onLine,
  openRateForm,
  rateToSave,
  whatRateLacks,
  type RateForm,
} from '@/lib/money/invoice/invoiceRates';
import { addJobRate, deleteJobRate, touchJobRate, updateJobRate, type JobRateRecord } from '@/lib/store/land/jobRates';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RowsBox } from '@/ui/kit/ListBox';
import { Live } from '@/ui/kit/Live';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Hint } from '@/ui/kit/text';
import { takeOut, trySave } from '@/ui/trySave';
import type { Invoice } from './useInvoice';

export const PER = UNITS.map(({ id, label }) => ({ key: id, label }));

type Props = { invoice: Invoice; i: number };

/** Puts a saved job on a line; the list of them is kept up here too. */
export function SavedJobs({ invoice, i }: Props) {
  const { rate, rateOpen } = invoice.answers;
  if (rate) return <HowMany invoice={invoice} i={i} rate={rate} />;
  return rateOpen ? <JobForm {...invoice} /> : <JobList {...invoice} />;
}

const perUnit = ({ rate, unit }: JobRateRecord) => `${fmtRate(rate)} per ${unitLabel(unit)}`;

function HowMany({ invoice, i, rate }: Props & { rate: JobRateRecord }) {
  const { answers, answer, typed, scheme } = invoice;
  const count = readAmount(answers.howMany);
  const add = async () => {
    invoice.setLine(i, onLine(rate, count, scheme));
    answer(CLOSED);
    await trySave(() => touchJobRate(rate.id));
  };
  return (
    <Card style={styles.card}>
      <View>
        <Heading>{rate.description}</Heading>
        <Body>{perUnit(rate)}</Body>
      </View>
      <Field autoFocus label={howMany(rate)} placeholder="6" keyboardType="decimal-pad" {...typed('howMany')} />
      <BigButton
        title={count > 0 ? `Add — ${fmtMoney(priceOf(count, rate.rate))}` : 'Add'}
        disabled={count <= 0}
        onPress={add}
      />
      <BigButton
        variant="ghost"
        title="Back"
        aria-label="Back to your saved jobs" // the wizard has a Back of its own below
        onPress={() => answer({ rate: undefined, howMany: '' })}
      />
    </Card>
  );
}

/** Asks, and takes the job off the list. */
async function bin(id: string, description: string) {
  const message = `"${description}" won't be in the list any more. Invoices you've already sent are untouched.`;
  return (await isSure('Bin this rate?', message, 'Bin it', 'Keep')) && !!(await takeOut(() => deleteJobRate(id)));
}

function JobList({ answers: { tap }, answer, rates, scheme, vatPct }: Invoice) {
  const press = (rate: JobRateRecord) => {
    if (tap === 'pick') return answer({ rate });
    if (tap === 'edit') return answer(changeRate(rate, scheme));
    answer({ tap: 'pick' });
    return bin(rate.id, rate.description);
  };
  const turn = (mode: 'edit' | 'bin') => () => answer({ tap: tap === mode ? 'pick' : mode });
  return (
    <View style={styles.list}>
      <View style={styles.links}>
        <LinkLine icon="record" title="Save a job and rate" onPress={() => answer(openRateForm(vatPct))} />
        <LinkLine title="Change" onPress={turn('edit')} />
        <LinkLine title="Bin" onPress={turn('bin')} />
      </View>
      {tap !== 'pick' && (
        <Card style={styles.mode}>
          <Live role="status">
            <Body>{`Tap the job you want to ${tap === 'edit' ? 'change' : 'bin'}`}</Body>
          </Live>
          <LinkLine title="Never mind" onPress={() => answer({ tap: 'pick' })} />
        </Card>
      )}
      {rates.length > 0 && (
        <RowsBox rows={rates}>
          {(rate) => (
            <Row
              title={rate.description}
              sub={`${perUnit(rate)} · ${jobTax(rate, scheme)}`}
              onPress={() => press(rate)}
            />
          )}
        </RowsBox>
      )}
      <BigButton variant="ghost" title="Cancel" onPress={() => answer(CLOSED)} />
    </View>
  );
}

function JobForm({ answers, answer, scheme, vatPct, rates }: Invoice) {
  const { rateForm, changing } = answers;
  const box = (name: keyof RateForm) => ({
    value: rateForm[name],
    onChangeText: (text: string) => answer((was) => ({ rateForm: { ...was.rateForm, [name]: text } })),
  });
  const close = () => answer(closeRateForm(vatPct));
  const save = async () => {
    const lack = whatRateLacks(rateForm, scheme);
    if (lack) return tell(...lack);
    const rate = rateToSave(rateForm);
    // Another phone may have binned it meanwhile.
    const isThere = rates.some(({ id }) => id === changing);
    if (await trySave(() => (changing && isThere ? updateJobRate(changing, rate) : addJobRate(rate)))) close();
  };
  return (
    <Card style={styles.card}>
      <Heading>{changing ? 'Change this rate' : 'Save a job you do often'}</Heading>
      <View>
        <Field label="Job" placeholder="Combine harvesting" {...box('job')} />
        <FieldPair>
          <Field label="Rate £" placeholder="86" keyboardType="decimal-pad" {...box('rate')} />
          {scheme !== 'none' && (
            <Field
              label={scheme === 'flat' ? 'Flat rate %' : TAX[scheme].box}
              placeholder="0"
              keyboardType="decimal-pad"
              {...box('vat')}
            />
          )}
        </FieldPair>
        <ChipRow
          label="Per"
          options={PER}
          value={rateForm.unit}
          onPress={(unit) => answer((was) => ({ rateForm: { ...was.rateForm, unit } }))}
        />
        <Hint>
          Is the rate before VAT? Put the percentage in and it gets added on. Leave it empty for anything zero-rated, or
          if you're not VAT registered.
        </Hint>
      </View>
      <BigButton title={changing ? 'Save the change' : 'Save it'} onPress={save} />
      <BigButton variant="ghost" title="Cancel" onPress={close} />
      {changing && (
        <LinkLine
          title="Bin this rate"
          onPress={async () => {
            if (await bin(changing, rateForm.job)) close();
          }}
        />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 14, marginBottom: 6 },
  list: { gap: 12, marginBottom: 6 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20 },
  mode: { paddingVertical: 8 },
});
