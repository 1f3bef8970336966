import { isDay } from '@/lib/base/days';
import { fmtShortDate } from '@/lib/base/format';
import { doseOfEach } from '@/lib/store/health/doses';
import type { MedicineDisposalRecord, MedicinePurchaseRecord } from '@/lib/store/health/medicines';
import type { TreatmentRecord } from '@/lib/store/health/treatments';
import type { VisitorRecord } from '@/lib/store/health/visitors';
import { clearFrom } from '@/lib/store/health/withdrawals';
import type { FallenStockEntry } from '@/lib/store/herd/reports';
import type { CropInputKind, CropInputRecord } from '@/lib/store/land/cropInputs';
import type { ReceiptRecord } from '@/lib/store/money/receipts';
import { INPUT_RECORD_FIRST, type RecordKind } from './kinds';
import type { RegisterRow } from './register';
import { areTogether } from './sheepDoses';

/** What each record is drawn from. */
export type RecordRows = {
  purchase: MedicinePurchaseRecord;
  disposal: MedicineDisposalRecord;
  visitors: VisitorRecord;
  tickets: ReceiptRecord;
  administration: TreatmentRecord;
  fallen: FallenStockEntry;
  seed: CropInputRecord;
  fertiliser: CropInputRecord;
  spray: CropInputRecord;
  register: RegisterRow;
};

type Text<Row> = (row: Row) => string | number | null | undefined;

export type Column<Row> = {
  heading: string;
  /** An assessor asks for it: where it is empty, the record has a gap. */
  required: boolean;
  text: Text<Row>;
  warns?: (row: Row) => boolean;
};

export type Cell = { label: string; value: string; missing: boolean; warn: boolean };

const valueOf = <Row>({ text }: Column<Row>, row: Row) => String(text(row) ?? '').trim();

/** A record's line, cell by cell, as it stands on the screen and on paper. */
export const cellsOf = <Row>(columns: readonly Column<Row>[], row: Row) =>
  columns.map((column): Cell => {
    const value = valueOf(column, row);
    return { label: column.heading, value, missing: column.required && !value, warn: !!column.warns?.(row) };
  });

/** How many cells of a line are missing. */
export const countGaps = <Row>(columns: readonly Column<Row>[], row: Row) =>
  columns.reduce((gaps, column) => gaps + Number(column.required && !valueOf(column, row)), 0);

const asked = <Row>(heading: string, text: Text<Row>): Column<Row> => ({ heading, text, required: true });
const extra = <Row>(heading: string, text: Text<Row>): Column<Row> => ({ heading, text, required: false });

/** Every record's columns on the screen, where what a line is about stands before them. */
export const COLUMNS: { [Kind in RecordKind]: readonly Column<RecordRows[Kind]>[] } = {
  purchase: [
    asked('Name of Medicine', ({ product }) => product),
    asked('Date of Purchase', ({ purchasedAt }) => fmtShortDate(purchasedAt)),
    asked('Quantity Purchased', ({ quantity }) => quantity),
    asked('Batch Number', ({ batch }) => batch),
    asked('Expiry Date', ({ expiry }) => fmtShortDate(expiry)),
    asked('Supplier of Veterinary Medicine', ({ supplier }) => supplier),
    extra('Bottle No.', ({ bottleNo }) => bottleNo),
  ],
  disposal: [
    asked('Name of medicine', ({ product }) => product),
    asked('Batch / Bottle Number', ({ batch, bottleNo }) =>
      [batch?.trim(), bottleNo?.trim() && `bottle ${bottleNo.trim()}`].filter(Boolean).join(' · '),
    ),
    asked('Date of disposal', ({ disposedAt }) => fmtShortDate(disposedAt)),
    asked('Quantity disposed of', ({ quantity }) => quantity),
    asked('Route of disposal', ({ route }) => route),
  ],
  visitors: [
    asked('Date', ({ visitedOn }) => fmtShortDate(visitedOn)),
    asked('Name', ({ name }) => name),
    extra('Reason for visit', ({ reason }) => reason),
    extra('Vehicle', ({ vehicle }) => vehicle),
  ],
  tickets: [
    asked('Date', ({ spentAt }) => fmtShortDate(spentAt)),
    asked('Supplier', ({ supplier }) => supplier),
    extra('Feed or fuel', ({ category }) => (category === 'fuel' ? 'Fuel' : 'Feed')),
    extra('Amount', ({ total }) => (total === null ? '' : `£${total.toFixed(2)}`)),
    extra('Ticket photographed', ({ photoUri, photoUrl }) => (photoUri || photoUrl) && 'Yes'),
  ],
  administration: [
    asked('Treatment date', treatedOn),
    asked(
      'Identity of animal / group treated',
      ({ species, animalTag }) => `${species === 'sheep' ? 'Sheep' : 'Cattle'}: ${animalTag}`,
    ),
    asked('Number treated', ({ headCount }) => headCount ?? 1),
    asked('Name of medicine used', ({ product }) => product),
    asked('Batch / bottle number', ({ batch }) => batch),
    asked('Quantity used', (given) => (areTogether(given) ? doseOfEach(given.dose) : given.dose)),
    extra('Withdrawal — milk', ({ withdrawalMilkDays }) => withdrawalMilkDays),
    asked('Withdrawal — meat', ({ withdrawalDays }) => withdrawalDays),
    extra('Fit for consumption — milk', ({ withdrawalMilkEnd }) => fmtShortDate(withdrawalMilkEnd)),
    asked('Fit for consumption — meat', meatFitOn),
    asked('Name of person administering', ({ administeredBy }) => administeredBy),
    asked('Reason for treatment', ({ reason }) => reason),
  ],
  fallen: [
    asked('Date of death', ({ diedOn }) => fmtShortDate(diedOn)),
    asked('Animal', ({ animalTag }) => animalTag),
    { ...asked('Over 48 months?', isOver48Months), warns: ({ needsBseSampling }) => needsBseSampling },
    asked('Collector', ({ collector }) => collector),
    asked('Commercial document / consignment no.', ({ consignmentNo }) => consignmentNo),
    asked('Date collected', ({ collectedAt }) => fmtShortDate(collectedAt)),
  ],
  seed: [
    asked('Date of purchase', ({ purchasedAt }) => fmtShortDate(purchasedAt)),
    extra('Crop', ({ crop }) => crop),
    asked('Variety', ({ variety }) => variety),
    asked('Certificate / lot number', ({ batch }) => batch),
    asked('Seed treatment', ({ treatment }) => treatment),
    asked('Quantity', ({ quantity }) => quantity),
    asked('Supplier', ({ supplier }) => supplier),
  ],
  fertiliser: [
    asked('Date of purchase', ({ purchasedAt }) => fmtShortDate(purchasedAt)),
    asked('Analysis (N-P-K)', ({ analysis }) => analysis),
    asked('Quantity', ({ quantity }) => quantity),
    asked('Supplier', ({ supplier }) => supplier),
    extra('Batch', ({ batch }) => batch),
  ],
  spray: [
    asked('Date of purchase', ({ purchasedAt }) => fmtShortDate(purchasedAt)),
    asked('MAPP number', ({ mapp }) => mapp),
    extra('Active ingredient(s)', ({ actives }) => actives),
    asked('Quantity', ({ quantity }) => quantity),
    extra('Batch', ({ batch }) => batch),
    asked('Supplier', ({ supplier }) => supplier),
  ],
  // The screen's: on paper it has the official form's own columns.
  register: [extra('Born', ({ dob }) => dob), extra('Breed', ({ breed }) => breed), extra('Sex', ({ sex }) => sex)],
};

/** On paper, what was bought stands in the first column. */
export const inputColumns = (kind: CropInputKind): Column<CropInputRecord>[] => [
  asked(INPUT_RECORD_FIRST(kind), ({ product }) => product),
  ...COLUMNS[kind],
];

/** A course of several days has its first day too. */
function treatedOn({ startedAt, treatedAt }: TreatmentRecord) {
  const day = fmtShortDate(treatedAt);
  const start = fmtShortDate(startedAt);
  return day && start && start !== day ? `${start} – ${day}` : day;
}

/** The day after the last of its withdrawal, as everywhere: a buyer may go by this sheet. */
function meatFitOn({ treatedAt, withdrawalEnd }: TreatmentRecord) {
  const isWithheld = isDay(withdrawalEnd) && withdrawalEnd > treatedAt;
  return fmtShortDate(isWithheld ? clearFrom(withdrawalEnd) : withdrawalEnd);
}

function isOver48Months({ needsBseSampling, species, dob, diedOn }: FallenStockEntry) {
  if (needsBseSampling) return 'YES — BSE sampling';
  return species === 'sheep' || (isDay(dob) && isDay(diedOn)) ? 'No' : '';
}
