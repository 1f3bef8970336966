/*
 * Builds the answers of an invoice form step by step and checks what is made of them: the
 * customer's details, VAT percentages, the books, fields, prices and the job that is kept. Answers
 * hold what the farmer typed or picked; invoiceSoFar completes them from the records, and
 * invoiceQuestions says for each question whether it's ready or what is missing. Questions are
 * found by their place: the customer first, the lines second, and the one that an unadded field
 * holds back last.
 */
import { describe, expect, test } from 'vitest';
import type { CustomerRecord } from '@/lib/store/money/customers';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import {
  invoiceJobOf,
  invoiceQuestions,
  invoiceSoFar,
  nameCustomer,
  newInvoice,
  NO_FIELD,
  pickCustomer,
  typeCustomer,
  underScheme,
  whatFieldLacks,
  withoutField,
  type InvoiceAnswers,
} from './invoiceForm';
import { blankLine, lineFromSent, type InvoiceLineDraft } from './invoiceLines';
import { changeRate, CLOSED, onLine, openRateForm, pickFor, whatRateLacks } from './invoiceRates';

/**
 * The name doubles as the id, so two customers in one list need different names. Details are
 * spread last and so replace the nulls.
 */
const customer = (name: string, details: Partial<CustomerRecord> = {}): CustomerRecord => ({
  id: name,
  name,
  email: null,
  address: null,
  holdingNumber: null,
  vatRegistered: null,
  lastUsedAt: null,
  createdAt: '2026-08-01T06:00:00.000Z',
  ...details,
});
/**
 * Has every detail filled in, so that any which leaks to another customer shows up.
 */
const estate = customer('Askerdale Estate', {
  email: 'office@askerdale.example',
  address: 'The Hall',
  holdingNumber: '12/345/6789',
  vatRegistered: 1,
});
/**
 * Has no details at all: whatever an invoice shows after picking this one was typed, or left over
 * from somebody else.
 */
const neighbour = customer('Hollin & Sons');
const customers = [estate, neighbour];

/**
 * Plays the steps in order on a new invoice. Each gets the answers as they stand and returns just
 * the fields it changes, which are laid over the rest, so a later step wins and can depend on an
 * earlier one.
 */
const after = (...steps: ((was: InvoiceAnswers) => Partial<InvoiceAnswers>)[]) =>
  steps.reduce((was, step) => ({ ...was, ...step(was) }), newInvoice());
/**
 * Binds the name first, so that naming a customer can be one of the steps of after.
 */
const named = (name: string) => (was: InvoiceAnswers) => nameCustomer(was, name);
const picked = (who: CustomerRecord) => (was: InvoiceAnswers) => pickCustomer(was, who);
/**
 * Completes the answers with both customers known and no earlier invoices, so remembered details
 * can come only from the customer list or from the answers themselves.
 */
const soFar = (answers: InvoiceAnswers, scheme: 'registered' | 'flat' = 'flat') =>
  invoiceSoFar(answers, { scheme, customers, invoices: [] });

const JOB = { id: 'job', description: 'Baling', rate: 10, unit: 'bale', vatRate: 20, lastUsedAt: null, createdAt: '' };
const LACKS = "Baling isn't on the invoice yet.";
const typedJob = () => {
  const { rateForm, ...open } = openRateForm('20');
  return { pickingFor: 1, ...open, rateForm: { ...rateForm, job: 'Baling', rate: '10' } };
};

/**
 * Leaves the e-mail out, and toMatchObject doesn't compare what is left out. The case of another
 * customer with the same name needs this, since the e-mail typed there has to stay.
 */
const NOBODY = { address: '', holdingNumber: '', vatRegistered: null };
const NOTHING = { ...NOBODY, email: '' };
/**
 * The record has vatRegistered as 1, and the form gives it as true.
 */
const THEIRS = { address: 'The Hall', holdingNumber: '12/345/6789', vatRegistered: true };

describe('nobody gets an invoice with the details of another', () => {
  // Each row has a title, the answers after some steps, and the part of the customer that must
  // come out. A typed name brings the address, holding number and registration but leaves the
  // e-mail empty, while picking brings the e-mail as well. What was typed before a customer was
  // chosen stays; what was typed for one customer goes when another is picked.
  test.each<[string, InvoiceAnswers, object]>([
    ['a remembered name, typed', after(named(' askerdale ESTATE')), { ...THEIRS, email: '' }],
    ['which becomes another', after(named('Askerdale Estate'), named('Askerdale Estates')), NOTHING],
    ['with an address typed before', after(() => ({ address: 'Gate 2' }), named(estate.name)), { address: 'Gate 2' }],
    ['with one that was emptied', after(() => ({ address: ' ' }), named(estate.name)), { address: 'The Hall' }],
    ['a customer picked', after(picked(estate)), { ...THEIRS, email: 'office@askerdale.example' }],
    ['and then one without details', after(picked(estate), picked(neighbour)), NOTHING],
    ['or somebody new', after(picked(estate), typeCustomer, named('Ned')), { ...NOTHING, name: 'Ned' }],
    [
      'an e-mail typed before picking',
      after(() => ({ email: 'a@b.example' }), picked(neighbour)),
      { email: 'a@b.example' },
    ],
    [
      'an e-mail typed for one picked before',
      after(picked(neighbour), () => ({ email: 'hollin@b.example' }), picked(customer('Ned'))),
      { email: '' },
    ],
    [
      'a copied invoice without their address',
      after(() => ({ name: estate.name, known: { name: estate.name, email: estate.email, address: undefined } })),
      { ...THEIRS, email: estate.email },
    ],
    ['another of that name', after(named(estate.name), () => ({ email: 'a@b.example' })), NOBODY],
    [
      'a copied invoice for another',
      after(() => ({ name: 'Ned', known: { name: 'Ned', email: 'ned@b.example', address: 'Hut' } }), named('Jim')),
      NOTHING,
    ],
  ])('%s', (_, answers, expected) => expect(soFar(answers).customer).toMatchObject(expected));

  test('whether they are registered is asked anew for each name', () => {
    // Ned's registration is answered with false, which has to count as an answer and not as one
    // still missing.
    const said = after(named('Ned'), () => ({ vatRegistered: false, email: 'ned@b.example' }));
    const who = (answers: InvoiceAnswers) =>
      invoiceQuestions(soFar(answers), { scheme: 'flat', customers, invoices: [] }, false)[0];
    expect(who(said)?.ready).toBe(true);
    // The earlier answers are kept and only the name changes, so the question can open again only
    // if nameCustomer clears the registration.
    expect(who({ ...said, ...nameCustomer(said, 'Jim') })).toMatchObject({
      ready: false,
      missing: 'Say whether they are VAT registered.',
    });
  });
});

// The columns are the scheme, a title, the percentage before and the one expected after. On the
// flat scheme 20 becomes 4, and on the registered one 4 becomes 20, but 5 stays 5 and an empty
// percentage stays empty.
test.each([
  ['flat', 'a job of 20%', '20', '4'],
  ['flat', 'a job of none', '', ''],
  ['registered', 'a job of the flat rate', '4', '20'],
  ['registered', 'a job of 5%', '5', '5'],
  ['none', 'a job of 20%', '20', '20'], // there is no box, and the job keeps it
] as const)('on the scheme “%s”, %s has its percentage', (scheme, _, was, now) => {
  // Number('') is 0, which the || turns into null, so the empty case is a job without a percentage
  // and not one of 0%.
  const rate = { id: 'job', description: 'Baling', rate: 10, unit: 'bale', vatRate: Number(was) || null };
  const job = { ...rate, lastUsedAt: null, createdAt: '' };
  const sent = lineFromSent({ description: 'Baling', amount: 10, vatPct: Number(was) });
  // The first line carries the old percentage; the blank one shows what a fresh line gets under
  // the new scheme.
  const { lines } = underScheme({ ...newInvoice(), lines: [sent, blankLine('20')] }, scheme);
  const fresh = { none: '', flat: '4', registered: '20' }[scheme];
  expect(lines.map(({ vatPct }) => vatPct)).toEqual([now, fresh]);
  // Putting the saved job on a line and opening it for change must give the same percentage as
  // moving the whole invoice to the scheme.
  expect([onLine(job, 1, scheme).vatPct, changeRate(job, scheme).rateForm.vat]).toEqual([now, now]);
});

test('the books are guessed until the farmer picks', () => {
  const lines = [{ ...blankLine('20'), description: 'Baling' }];
  // The from field tells a guess from a choice: 'lines' when the category was worked out from the
  // lines, null once the farmer picked.
  expect(soFar({ ...newInvoice(), lines }).books).toEqual({ category: 'contracting', enterprise: '', from: 'lines' });
  const books = { category: 'contracting', enterprise: 'Beef' } as const;
  expect(soFar({ ...newInvoice(), lines, books }).books).toEqual({ ...books, from: null });
});

test('a field is on an invoice once, and its lines outlive it', () => {
  const field = { ...NO_FIELD, name: 'North Field' };
  const answers = { ...newInvoice(), fields: [field], lines: [blankLine('', 'North Field'), blankLine('', 'Other')] };
  // Names are compared without regard to case or outer spaces, so this counts as the field that is
  // already there.
  expect(whatFieldLacks({ ...NO_FIELD, name: ' north field ' }, answers.fields)?.[0]).toBe('Already on');
  expect(whatFieldLacks({ ...NO_FIELD, name: ' ' }, answers.fields)?.[0]).toBe('Name the field');
  const left = withoutField(answers, 'North Field');
  // Only the line that pointed at the removed field loses its field name; both lines stay.
  expect([left.fields, left.lines.map((line) => line.field)]).toEqual([[], ['', 'Other']]);
});

test('a field that was typed in and not added holds the invoice back', () => {
  const books = { category: 'contracting', enterprise: '' } as const;
  const isReady = (answers: Partial<InvoiceAnswers>) =>
    invoiceQuestions(
      soFar({ ...newInvoice(), books, ...answers }),
      { scheme: 'none', customers, invoices: [] },
      false,
    ).at(-1)?.ready;
  // NO_FIELD has nothing typed in it, so it must not hold anything back. The books are given in
  // both cases, which leaves the new field as the only difference.
  expect([isReady({ newField: { ...NO_FIELD, name: 'Long Meadow' } }), isReady({ newField: NO_FIELD })]).toEqual([
    false,
    true,
  ]);
});

describe('no price that was typed is left out or charged as another', () => {
  // Gives what the question about the lines says is missing, or null when it's ready. The Baling
  // line before is complete, so the answer depends on the line under test alone.
  const hold = (line: Partial<InvoiceLineDraft>, scheme: VatScheme = 'registered') => {
    const lines = [{ ...blankLine('20'), description: 'Baling', amount: '100' }];
    const answers = { ...newInvoice(), name: 'Ned', lines: [...lines, { ...blankLine('20'), ...line }] };
    const records = { scheme, customers, invoices: [] };
    const { ready, missing } = invoiceQuestions(invoiceSoFar(answers, records), records, false)[1]!;
    return ready ? null : missing;
  };
  // Carting is put in before the row's own fields, so a row can blank it. An unreadable text holds
  // the invoice back only where it would count: 'x' as a percentage passes on the scheme 'none',
  // and '€50' passes when quantity and rate give the amount.
  test.each<[Partial<InvoiceLineDraft>, string | null, VatScheme?]>([
    [{ amount: '€50' }, `"€50" didn't read. Put it in like 1240.50, in pounds.`],
    [{ qty: '6', rate: 'EUR 40' }, `"EUR 40" didn't read. Put it in like 1240.50, in pounds.`],
    [{ qty: '100', rate: '12p' }, `"12p" didn't read. Put it in like 1240.50, in pounds.`],
    [{ qty: 'six', rate: '40' }, `"six" didn't read. Put in just the number.`],
    [{ amount: '50', vatPct: 'x' }, `"x" didn't read. Put in just the number.`],
    [{ amount: '50', vatPct: 'x' }, null, 'none'],
    [{ amount: '£1,250.50', vatPct: '20%' }, null],
    [{ amount: '€50', qty: '2,5 t', rate: '40' }, null], // the amount is worked out
    [{ amount: '', vatPct: '' }, null],
    [{ qty: '6' }, 'Carting has no price yet. Put in how many and the rate, or what it comes to.'],
    [{ rate: '40' }, 'Carting has no price yet. Put in how many and the rate, or what it comes to.'],
    [{ qty: '6', amount: '50' }, null],
    [{ description: ' ', amount: '99' }, 'Say what the £99.00 is for, or take it off.'],
    [{ description: '' }, null],
  ])('%o', (line, words, scheme) => expect(hold({ description: 'Carting', ...line }, scheme)).toBe(words));
});

// Of the five states only the first two hold the invoice back: a job picked or typed for a line
// that is still there. Laying CLOSED over the typed job must undo everything that ties it to the
// line.
test.each<[string, (was: InvoiceAnswers) => Partial<InvoiceAnswers>, string | null]>([
  [
    'picked and not added',
    () => ({ pickingFor: 1, rate: JOB, howMany: '6' }),
    `${LACKS} Tap Add, or the Back right under it.`,
  ],
  ['typed and not saved', typedJob, `${LACKS} Save it and pick it, or cancel it.`],
  ['typed for a line that was taken off since', () => ({ ...typedJob(), ...CLOSED }), null],
  ['being changed', () => ({ pickingFor: 1, ...changeRate(JOB, 'registered') }), null],
  ['looked for', (was) => pickFor(was, 1, true, '20'), null],
])('a saved job that is %s', (_, step, words) => {
  // Mowing is complete and the second line blank, so without the step the lines would be ready.
  // The lines are set first because pickFor reads the answers it is given.
  const lines = [{ ...blankLine('20'), description: 'Mowing', amount: '100' }, blankLine('20')];
  const records = { scheme: 'registered', customers, invoices: [] } as const;
  const answers = after(() => ({ lines }), step);
  const { ready, missing } = invoiceQuestions(invoiceSoFar(answers, records), records, true)[1]!;
  expect(ready ? null : missing).toBe(words);
});

// Each row spoils one field of a complete job, and the title of the complaint is compared. An
// empty VAT is no mistake, while one that can't be read is.
test.each([
  [{ rate: '12p' }, "That amount didn't read"],
  [{ vat: 'x' }, "That VAT didn't read"],
  [{ job: ' ' }, 'Two things needed'],
  [{ vat: '' }, undefined],
])('a job typed with %o isn’t saved as something else', (typed, title) =>
  expect(whatRateLacks({ job: 'Baling', rate: '12', unit: 'bale', vat: '20', ...typed }, 'registered')?.[0]).toBe(
    title,
  ),
);

// Thirty days from 12 August is 11 September, as August has 31: 12 + 30 - 31 = 11. Zero days and
// an empty field both give no due date.
test.each([
  ['30', '2026-09-11'],
  ['0', undefined],
  ['', undefined],
])('a job to be paid within “%s” days', (payDays, due) => {
  // The second field has no size, which must come out as null and not 0; the first has a decimal
  // comma and outer spaces to be tidied.
  const answers = after(named(estate.name), () => ({
    workFrom: '12/8/26',
    fields: [
      { ...NO_FIELD, name: ' Long Meadow ', hectares: '24,6' },
      { ...NO_FIELD, name: 'Hut' },
    ],
  }));
  // The address was never typed: it comes from the completed customer, so passing the bare answers
  // alone wouldn't do. toEqual treats an undefined due like a missing one.
  expect(invoiceJobOf(answers, soFar(answers).customer, '2026-08-12', payDays)).toEqual({
    workFrom: '2026-08-12',
    fields: [
      { name: 'Long Meadow', areaHa: 24.6 },
      { name: 'Hut', areaHa: null },
    ],
    due,
    customerAddress: 'The Hall',
  });
});
