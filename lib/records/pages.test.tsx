import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addMedicinePurchase, collateMedicines, setAntibiotic } from '@/lib/store/health/medicines';
import { recordTreatment } from '@/lib/store/health/treatments';
import { recordDeath } from '@/lib/store/herd/animals';
import { collationHtml } from './collationPage';
import { RECORD_LABEL, type RecordKind } from './kinds';
import { buildRecord } from './pages';

freshFarm();

const textOf = (element: Element | null) => element?.textContent?.replace(/\s+/g, ' ').trim();

/** The page as a browser reads it; each cell of the table ends in "!" where it is marked. */
function read(markup: string) {
  const page = new DOMParser().parseFromString(markup, 'text/html');
  const marked = (cell: Element) => cell.matches('.warn') || cell.querySelector('.amber');
  return {
    page,
    rows: [...page.querySelectorAll('tbody tr')].map((row) =>
      [...row.children].map((cell) => textOf(cell) + (marked(cell) ? '!' : '')),
    ),
    footer: textOf(page.querySelector('.footer')),
  };
}

const spanOf = (cells: Iterable<HTMLTableCellElement>) => [...cells].reduce((sum, { colSpan }) => sum + colSpan, 0);

test.each<[RecordKind, number]>([
  ['purchase', 7],
  ['disposal', 5],
  ['visitors', 4],
  ['tickets', 5],
  ['register', 13],
  ['administration', 12],
  ['fallen', 6],
  ['seed', 8],
  ['fertiliser', 6],
  ['spray', 7],
])('an empty %s record has its %i columns and says that it is empty', async (kind, columns) => {
  const { page, rows } = read(await buildRecord(kind));
  const [head, below] = page.querySelectorAll('thead tr') as NodeListOf<HTMLTableRowElement>;
  const under = [...head!.cells].filter(({ rowSpan }) => rowSpan === 1);
  expect(spanOf(head!.cells)).toBe(columns);
  if (below) expect(spanOf(below.cells)).toBe(spanOf(under));
  expect(rows).toEqual([[kind === 'register' ? 'No cattle recorded yet.' : 'Nothing recorded yet.']]);
  expect(page.querySelector('td')!.colSpan).toBe(columns);
  expect(textOf(page.querySelector('h1'))).toContain(RECORD_LABEL[kind].slice(0, 7));
});

test('what is missing is a marked dash, and what was typed prints as typed', async () => {
  const product = 'Drench <b>& "Co"';
  await addMedicinePurchase({ product, purchasedAt: '2027-03-01', supplier: 'Vet' });
  expect(read(await buildRecord('purchase')).rows).toEqual([[product, '01/03/27', '—!', '—!', '—!', 'Vet', '']]);
  await keepAnimals({ dob: '2020-01-01' });
  await recordDeath({ animalId: '0', date: '2027-03-01' });
  const { rows, footer } = read(await buildRecord('fallen'));
  expect(rows).toEqual([['01/03/27', 'UK0', 'YES — BSE sampling!', '—!', '—!', '—!']]);
  expect(footer).toContain('Nothing here is invented. Cattle over 48 months');
});

test('tagged sheep stand in short lines on paper, with a flock’s mark once in each and what every one of them had', async () => {
  const tagged = (mark: string, count: number) =>
    Array.from({ length: count }, (_, i) => {
      const tag = `UK0${mark}${`${i + 1}`.padStart(5, '0')}`;
      return { id: tag, tag };
    });
  const given = {
    species: 'sheep',
    product: 'Drench',
    batch: 'B1',
    treatedAt: '2027-03-01',
    withdrawalDays: 20,
  } as const;
  await recordTreatment({ ...given, dose: '2.5ml', animals: [...tagged('123456', 30), ...tagged('654321', 2)] });
  await recordTreatment({ ...given, treatedAt: '2027-02-01', dose: '9ml', animals: tagged('777777', 1) });
  const lines = read(await buildRecord('administration')).rows.map(([, who, heads, , , dose]) => [who, heads, dose]);
  expect(lines).toEqual([
    [expect.stringMatching(/^Sheep: UK0 123456 00001, 00002(, 000\d\d){18}$/), '20', '2.5ml each'],
    [expect.stringMatching(/^Sheep: UK0 123456 00021(, 000\d\d){9}; UK0 654321 00001, 00002$/), '12', '2.5ml each'],
    ['Sheep: UK077777700001', '1', '9ml'],
  ]);
});

test('the year’s antibiotics are added up, and what still needs a look is marked', async () => {
  const collation = async () =>
    read(collationHtml(await collateMedicines('2027-01-01', '2027-12-31'), '2027-01-01', ''));
  for (const [product, dose] of [
    ['Penicillin', '5 ml'],
    ['Penicillin', '7 ml'],
    ['Penicillin', 'some'],
    ['Tetracycline', ''],
    ['Drench', '5 ml'],
    ['Vaccine', '2 ml'],
  ] as const) {
    const given = { product, dose, batch: 'B1', treatedAt: '2027-03-01', withdrawalDays: 0 };
    await recordTreatment({ ...given, animals: [{ id: 'a', tag: 'UK1' }] });
  }
  const review =
    'Once collated this data must be reviewed by your nominated veterinary surgeon — as part of your annual vet review.';
  const { rows, footer } = await collation();
  expect(rows).toEqual([['Nothing recorded yet.']]);
  expect(footer).toBe(`${review}Not yet marked antibiotic or not: Penicillin, Drench, Tetracycline, Vaccine.`);

  for (const product of ['Penicillin', 'Tetracycline']) await setAntibiotic(product, true);
  for (const product of ['Drench', 'Vaccine']) await setAntibiotic(product, false);
  const marked = await collation();
  expect(marked.rows).toEqual([
    ['Penicillin', '12 ml+ 1 treatment with no amount we could add up — check and write in!', '3'],
    ['Tetracycline', '—+ 1 treatment with no amount we could add up — check and write in!', '1'],
  ]);
  expect(marked.footer).toBe(review);
  expect(textOf(marked.page.querySelector('.note'))).toMatch(/^From 01\/01\/27 to \. Totals/);
});
