import { html, type Html } from '@/lib/base/html';
import { pack } from '@/lib/base/regions';
import { medicineBook } from '@/lib/store/health/treatments';
import type { CropInputKind, CropInputRecord } from '@/lib/store/land/cropInputs';
import { cellsOf, COLUMNS, inputColumns, type Column, type RecordRows } from './columns';
import { ROWS } from './entries';
import { RECORD_LABEL, type RecordKind } from './kinds';
import { buildRegister } from './register';
import { registerHtml } from './registerPage';
import { sheepDosesOnPaper } from './sheepDoses';
import { GAP, headRow, recordSheet, words } from './sheet';

/** The records as they are printed for an assessor, each from its rows. */

type PagedKind = Exclude<RecordKind, 'register'>;

const NOTE: Record<PagedKind, string> = {
  purchase: 'All veterinary medicines purchased or acquired. Keep for 2 years.',
  disposal:
    'Medicines include vaccines, antimicrobials, anthelmintics, anaesthetic, medicated feed, etc. Keep for 2 years.',
  visitors: 'Everyone who came onto the farm. Keep for 2 years.',
  tickets: 'Feed and fuel delivered to the farm. The tickets are photographed and kept with each receipt in Tavrel.',
  administration:
    'Every medicine given, and when the animal is fit for human consumption. Keep for 2 years. Milk columns are left blank on a beef farm rather than filled with a nil.',
  fallen:
    'Carcasses must go with an approved collector within 7 days. The collector gives you a commercial document in triplicate — keep your copy for 2 years.',
  seed: 'Every seed bought, with its certificate or lot number and any seed treatment, including one put on before it was bought. Keep the seed labels and invoices with it.',
  fertiliser:
    'Every manufactured fertiliser bought, with its N-P-K and who supplied it. Keep the invoices or delivery notes for at least 12 months.',
  spray:
    'Plant protection products bought (anything with a MAPP number), so each can be checked as approved. What went on which field is the spray application record.',
};

const footer = () =>
  `An amber dash means ${pack().livestock.assurance.name} asks for it and Tavrel has not got it — write it in by hand before an assessment. Nothing here is invented.`;
const fallenFooter = () =>
  `${footer()} Cattle over 48 months at death need an approved collector inside 24 hours and BSE sampling — those rows are highlighted. Deaths must also reach ${pack().livestock.cattleRegister} within 7 days and go in your holding register.`;

const page = <Row>(kind: PagedKind, columns: readonly Column<Row>[], rows: readonly Row[], head?: Html) =>
  recordSheet({
    title: RECORD_LABEL[kind],
    note: NOTE[kind],
    head: head ?? headRow(columns.map(({ heading }) => heading)),
    columns: columns.length,
    rows: rows.map((row) => line(columns, row)),
    footer: kind === 'fallen' ? fallenFooter() : footer(),
  });

const line = <Row>(columns: readonly Column<Row>[], row: Row) =>
  html`<tr>
    ${cellsOf(columns, row).map(({ value, missing, warn }) =>
      warn ? html`<td class="warn">${value}</td>` : html`<td>${missing ? GAP : words(value)}</td>`,
    )}
  </tr>`;

type Rows<Kind extends RecordKind> = readonly RecordRows[Kind][];

export const purchaseHtml = (purchases: Rows<'purchase'>) => page('purchase', COLUMNS.purchase, purchases);
export const disposalHtml = (disposals: Rows<'disposal'>) => page('disposal', COLUMNS.disposal, disposals);
export const visitorHtml = (visitors: Rows<'visitors'>) => page('visitors', COLUMNS.visitors, visitors);
export const ticketsHtml = (tickets: Rows<'tickets'>) => page('tickets', COLUMNS.tickets, tickets);
export const fallenStockHtml = (deaths: Rows<'fallen'>) => page('fallen', COLUMNS.fallen, deaths);
export const inputHtml = (kind: CropInputKind, inputs: readonly CropInputRecord[]) =>
  page(kind, inputColumns(kind), inputs);

/** Takes the lines that sheep given the same already share. */
export const administrationHtml = (lines: Rows<'administration'>) =>
  page('administration', COLUMNS.administration, lines, ADMINISTRATION_HEAD);

// With a tag and most medicines in one line each, a long record takes a quarter less paper.
const ADMINISTRATION_HEAD = html`<tr>
    <th rowspan="2">Treatment date<br />(start and end)</th>
    <th rowspan="2" style="width: 40mm">Identity of animal / group treated</th>
    <th rowspan="2">Number treated</th>
    <th rowspan="2" style="width: 44mm">Name of medicine used</th>
    <th rowspan="2">Batch / bottle number</th>
    <th rowspan="2">Quantity used</th>
    <th colspan="2">Length of withdrawal period</th>
    <th colspan="2">Date fit for human consumption</th>
    <th rowspan="2">Name of person administering</th>
    <th rowspan="2">Reason for treatment</th>
  </tr>
  ${headRow(['Milk', 'Meat', 'Milk', 'Meat'])}`;

const PAGES: Record<RecordKind, () => Promise<string>> = {
  purchase: async () => purchaseHtml(await ROWS.purchase()),
  disposal: async () => disposalHtml(await ROWS.disposal()),
  visitors: async () => visitorHtml(await ROWS.visitors()),
  tickets: async () => ticketsHtml(await ROWS.tickets()),
  administration: async () => administrationHtml(sheepDosesOnPaper(await medicineBook())),
  fallen: async () => fallenStockHtml(await ROWS.fallen()),
  seed: async () => inputHtml('seed', await ROWS.seed()),
  fertiliser: async () => inputHtml('fertiliser', await ROWS.fertiliser()),
  spray: async () => inputHtml('spray', await ROWS.spray()),
  register: async () => registerHtml(await buildRegister()),
};

/** A record's printable page, of what the farm's records hold now. */
export const buildRecord = (kind: RecordKind) => PAGES[kind]();
