import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { addDays, todayIso } from '@/lib/base/days';
import { asked } from '@/lib/device/dialogBox.node';
import { setOffline } from '@/lib/device/network.node';
import { photos } from '@/lib/device/photos.node';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import { redosesDue } from '@/lib/store/health/redoses';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import { recordDeath } from '@/lib/store/herd/animals';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { setDairy } from '@/lib/store/money/dairy';
import { redoseForm } from '@/lib/today/cattleReminders';
import Treatment from '@/routes/new/treatment';
import { next, params, pick, press, router, type } from './setup';

freshFarm();
const host = freshHost();

const inBox = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;

/** Types the product's name, and goes on to the next box. */
async function name(product: string) {
  await type('Product', product);
  fireEvent.blur(screen.getByLabelText('Product'));
}

async function toTheMedicine() {
  await next();
  await press('Type the number or scan the passport');
  await type('Type the tag number', '0');
  await pick('UK0');
  await next();
}

test('a dose that is due again is for those that had the last one, but for any done, dead or sold since', async () => {
  const today = todayIso();
  const dose = { batch: 'b', treatedAt: addDays(today, -28), withdrawalDays: 0, redoseOn: today };
  const cows = (...ids: string[]) => ({ animals: ids.map((id) => ({ id, tag: `UK${id}` })) });
  const counted = (group: string, count: number) => ({ animals: [], flockDose: { group, count } });
  await keepAnimals({}, {}, {}, {}, {});
  await setFlockGroup('Ewes', 170);
  await recordTreatment({ ...dose, ...cows('0', '1', '2', '3'), product: 'Covexin 10%' });
  await recordTreatment({ ...dose, ...counted('Ewes', 180), species: 'sheep', product: 'Covexin 10%' });
  await recordTreatment({ ...dose, ...cows('1'), treatedAt: today, redoseOn: null, product: 'Covexin 10%' });
  await recordDeath({ animalId: '2', date: today });

  const due = await redosesDue();
  expect(due.map(({ who }) => who)).toEqual(['2 animals', '180 ewes']);
  const open = (at: number) => {
    const query = redoseForm(due[at]!).split('?')[1];
    Object.assign(params, Object.fromEntries(new URLSearchParams(query)));
    return render(<Treatment />);
  };
  const { unmount } = open(0);
  await screen.findByText('Picked — check these');
  expect(screen.getAllByRole('checkbox', { checked: true }).map((row) => row.textContent)).toEqual(['UK0', 'UK3']);
  unmount();
  const sheep = open(1);
  await expect.poll(() => inBox('How many')).toBe('170');
  expect(await inBox('Group')).toBe('Ewes');
  await next();
  expect(await inBox('Product')).toBe('Covexin 10%');
  sheep.unmount();

  const again = { treatedAt: today, redoseOn: null, product: 'Covexin 10%' };
  await recordTreatment({ ...dose, ...counted('Ewes', 170), ...again, species: 'sheep' });
  open(1); // from its notice, which stays
  await expect.poll(() => inBox('How many')).toBe('');
});

test('a wormer is looked up by its name, for another product and species anew, and saved', async () => {
  await setDairy(true);
  await setFlockGroup('Ewes', 120);
  await keepAnimals({});
  render(<Treatment />);
  await toTheMedicine();
  await name('Nosuchmectin');
  await screen.findByText('Withdrawal: Meat 35 days · not for animals giving milk for people');
  await type('Batch number', 'b2241');
  await next();
  await screen.findByText('Not for cows giving milk for people');
  expect(await inBox('Meat withdrawal, days')).toBe('35');
  await next();
  await screen.findByText('Put in the meat and the milk withdrawal — 0 if none.');
  await type('Milk withdrawal, hours', '0');
  await next(3);
  await screen.findByText('35 days meat · 0 hours milk');
  screen.getByText('Not for cows giving milk for people');

  for (let i = 0; i < 4; i++) await press('Back');
  await name('Something else');
  await screen.findByText(/^Couldn't find "Something else"/);
  await next();
  expect(await inBox('Meat withdrawal, days')).toBe('');
  await press('Back');
  await name('Nosuchmectin');
  for (let i = 0; i < 2; i++) await press('Back');
  await press('Sheep');
  await next();
  await press('Ewes · 120');
  await next(2);
  await expect.poll(() => inBox('Meat withdrawal, days')).toBe('14');
  expect(screen.queryByLabelText('Milk withdrawal, hours')).toBeNull();
  await next(3);
  await screen.findByText('120 Ewes');
  await press('Save — into the medicine book');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await medicineBook()).toMatchObject([
    { animalTag: '120 ewes', product: 'Nosuchmectin', batch: 'B2241', withdrawalDays: 14, reason: 'Worms' },
  ]);
});

test('without signal the figure is typed, and stays when the sheet comes after all, which is said', async () => {
  await keepAnimals({});
  Object.assign(params, { product: 'Nosuchmectin', batch: 'b1' });
  host.fault = () => 'lost';
  render(<Treatment />);
  await toTheMedicine();
  await next();
  await screen.findByText('No signal — put the withdrawal in off the label.');
  await type('Meat withdrawal, days', '28');
  host.fault = () => undefined;
  setOffline(false);
  await screen.findByText(/^The VMD's sheet says something else: Meat 35 days\./);
  expect(await inBox('Meat withdrawal, days')).toBe('28');
});

test('a photo names the bottle over a typed name, though its step was left', async () => {
  await deviceKey();
  await keepAnimals({});
  render(<Treatment />);
  await toTheMedicine();
  await name('Ivermectin');
  await screen.findByText(/^Couldn't find/);
  await type('Batch number', 'b1');
  const held = holdAnswer(host, '');
  photos.push({ base64: 'AAAA', address: 'file:///photo.jpg' });
  host.answers['/api/receipt-scan'] = { label: { product: 'Flukenever', withdrawal: [{ meatDays: 56 }] } };
  await press('Photograph the bottle');
  await next();
  await screen.findByText('Reading the label and looking it up… about 20 seconds');
  await type('Meat withdrawal, days', '28');
  await held.asked;
  held.answer();
  await screen.findByText(/^Read "Flukenever" but couldn't find it/);
  expect(await inBox('Meat withdrawal, days')).toBe('56');

  const late = holdAnswer(host, '');
  photos.push({ base64: 'AAAA', address: 'file:///photo.jpg' });
  host.answers['/api/receipt-scan'] = { label: { product: 'Wormer' } };
  await press('Back');
  await press('Photograph the bottle');
  await next(4);
  await late.asked;
  late.answer();
  await screen.findByText('Wormer');
  await press('Save — into the medicine book');
  await expect.poll(() => asked.at(-1)?.title).toBe('Withdrawal period'); // the other bottle's isn't its own
});

test('one that died since it was picked has had the medicine all the same', async () => {
  await keepAnimals({});
  Object.assign(params, { product: 'Wormer', batch: 'b1', withdrawal: '28', date: '2026-10-04' });
  render(<Treatment />);
  await toTheMedicine();
  await next();
  expect(await inBox('Meat withdrawal, days')).toBe('28');
  await type('Meat withdrawal, days', '5 weeks');
  await next();
  await screen.findByText('Put in one number and nothing else, like 28.');
  await type('Meat withdrawal, days', '35');
  await next(3);
  await recordDeath({ animalId: '0', date: '2026-10-05' });
  await press('Save — into the medicine book');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await medicineBook()).toMatchObject([{ animalTag: 'UK0', withdrawalDays: 35, treatedAt: '2026-10-04' }]);
});
