import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { writeRecords } from '@/dev/host/records';
import { addDays, todayIso } from '@/lib/base/days';
import { spacedTag } from '@/lib/base/tags';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { photos } from '@/lib/device/photos.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import { syncNow } from '@/lib/link/sync/sync';
import { write } from '@/lib/store/db';
import { recordTreatment } from '@/lib/store/health/treatments';
import { animalsHere, getAnimal, listAnimals, recordDeath, recordMovements } from '@/lib/store/herd/animals';
import { listFlock, setFlockGroup } from '@/lib/store/herd/flock';
import { markGone } from '@/lib/store/herd/herdImport';
import { reportsDue } from '@/lib/store/herd/reports';
import { nowIso } from '@/lib/store/ids';
import { setMeta } from '@/lib/store/meta';
import Movement from '@/routes/new/movement';
import { next, pick, press, router, type } from './setup';

freshFarm();
const host = freshHost();
afterEach(() => void vi.useRealTimers());

const NEW = 'UK111111100001';

/** From the first step to the animals. */
async function toTheAnimals(place: string) {
  await next(2);
  await type(place, 'Askerdale Mart');
  await next();
}

/** The same of cattle that come. */
async function toTheArrivals() {
  await next();
  await press('Onto the holding');
  await next();
  await type('Where from', 'Askerdale Mart');
  await next();
}

/** Picks UK1 by the end of its tag. */
async function pickTyped() {
  await press('Type the number or scan the passport');
  await type('Type the tag number', '1');
  await pick('UK1');
}

test('animals picked to leave don’t arrive when the direction is changed', async () => {
  await born('UK1');
  render(<Movement />);
  await toTheAnimals('Where to');
  await pickTyped();
  await press('Back');
  await press('Back');
  await press('Onto the holding');
  await next(3);
  await screen.findByText('Read, photograph or type the tags coming on.');
  await press('Back');
  await press('Back');
  await press('Off the holding');
  await next(2);
  await press('Type the number or scan the passport');
  await next();
  await screen.findByText('Pick the animals.');
});

test('cattle that died meanwhile are not said to have moved', async () => {
  const { id } = await born('UK1');
  await born('UK2');
  render(<Movement />);
  await toTheAnimals('Where to');
  await pickTyped();
  await type('Type the tag number', '2');
  await pick('UK2');
  await next();
  await recordDeath({ animalId: id, date: '2026-10-05' }); // on another phone
  await press('Save — done');
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^Another phone has recorded what became of UK1\./);
  expect(router.back).not.toHaveBeenCalled();
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await listAnimals()).map(({ tag, status }) => `${tag} ${status}`).sort()).toEqual([
    'UK1 dead',
    'UK2 moved_off',
  ]);
});

test('the last step of stock that leaves waits for what another phone recorded, but not without signal, nor for long', async () => {
  const { id: animalId } = await born('UK1');
  const farm = await createFarmBackup('Hill Farm');
  await syncNow();
  const date = todayIso();
  const dose = { id: 'dose', animalId, animalTag: 'UK1', product: 'Drench', batch: 'B1', treatedAt: date };
  writeRecords(host.db, farm, 'treatments', [{ ...dose, withdrawalEnd: addDays(date, 28), createdAt: nowIso() }]);
  const toTheEnd = async () => {
    await toTheAnimals('Where to');
    await pickTyped();
    await next();
  };
  host.fault = (_path, action) => (action === 'push' ? 'lost' : undefined);
  const { unmount } = render(<Movement />);
  await toTheEnd();
  await screen.findByRole('button', { name: 'Save — done' });
  expect(screen.queryByText(/withdrawal/)).toBeNull();
  unmount();

  const heldUp = async () => {
    const held = holdAnswer(host, 'pull');
    const form = render(<Movement />);
    await toTheEnd();
    await held.asked;
    await screen.findByRole('button', { name: 'Getting the latest records…' });
    expect(screen.queryByRole('button', { name: 'Save — done' })).toBeNull();
    return { ...held, ...form };
  };
  const held = await heldUp();
  held.answer();
  await screen.findByRole('button', { name: 'Save — done' });
  screen.getByText(/^In meat withdrawal: UK1 until/);
  held.unmount();

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  const weak = await heldUp();
  act(() => void vi.advanceTimersByTime(4000));
  await screen.findByRole('button', { name: 'Save — done' });
  weak.answer();
});

test('cattle that a list took off are sold with a warning of their medicines, once found by their tag', async () => {
  const cow = await born('UK1');
  await recordTreatment({ animals: [cow], product: 'Drench', batch: 'B1', treatedAt: todayIso(), withdrawalDays: 28 });
  await markGone([cow], 'moved_off', todayIso());
  render(<Movement />);
  await toTheAnimals('Where to');
  await press('Type the number or scan the passport');
  await type('Type the tag number', '1');
  await pick(/^UK1.*taken off by BCMS's list/);
  await next();
  await screen.findByText(/^In meat withdrawal: UK1 until/);
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await reportsDue()).toMatchObject([{ animalTag: 'UK1', place: 'Askerdale Mart' }]);
});

test('where more sheep go than are counted it is asked which tagged ones went, and these are filed', async () => {
  await createFarmBackup('Hill Farm');
  await setMeta('cph', '12/345/6789');
  await setFlockGroup('Lambs', 2);
  await keepAnimals(
    ...['UK0111111 00001', 'UK0111111 00002', 'UK0111111 00003'].map((tag) => ({ species: 'sheep' as const, tag })),
  );
  render(<Movement />);
  await press('Sheep');
  await toTheAnimals('Where to');
  await type('How many', '4');
  await next();
  await screen.findByText('4 go, and your register counts 2 lambs by head. Pick those with tags.');
  await next(); // the farmer needn't know
  await screen.findByText('Only 2 of these 4 come off your register');
  await press('Back');
  await press('Type the tag number');
  for (const end of ['00001', '00003']) {
    await type('Type the tag number', end);
    await pick(new RegExp(end));
  }
  await next();
  await screen.findByText('With tags (2)');
  expect(screen.queryByText(/come off your register/)).toBeNull();
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(asked.at(-1)).toMatchObject({
    title: 'Saved',
    message: '4 lambs moved off to Askerdale Mart. 2 sheep with tags: Filed with Livestock Information.',
  });
  expect((await animalsHere()).map(({ tag }) => tag)).toEqual(['UK0111111 00002']);
  expect((await listFlock())[0]?.headCount).toBe(0);
});

test('a save that fails is told, files nothing, and is made once by the next press', async () => {
  await born('UK1');
  render(<Movement />);
  await toTheAnimals('Where to');
  await pickTyped();
  await next();
  await screen.findByText('UK1 has no clear TB test in the last 60 days');
  await write((db) =>
    db.run(`CREATE TRIGGER full BEFORE INSERT ON reports BEGIN SELECT RAISE(ABORT, 'disk full'); END`),
  );
  await press('Save — done');
  await expect.poll(() => asked.pop()).toMatchObject({ title: "Didn't save" });
  await write((db) => db.run('DROP TRIGGER full'));
  expect(await animalsHere()).toHaveLength(1);
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(asked.at(-1)).toMatchObject({
    title: 'Done',
    message: 'Movement recorded. Add your CPH number (Farm settings) before filing.',
  });
  expect(await animalsHere()).toEqual([]);
});

test('arrivals are marked one by one or all at once, on an assured farm also with where they came from', async () => {
  await setMeta('farmAssured', true);
  await keepAnimals({ tag: 'UK341234100017', status: 'moved_off' });
  render(<Movement />);
  await toTheArrivals();
  await press('Use the EID wand');
  await type('Read the tags with the wand', '826341234100017');
  await screen.findByText('1 coming on');
  await type('Read the tags with the wand', '826111111100001');
  await screen.findByText('2 coming on');
  await next();
  await press('All steers');
  await press('All assured');
  const [, none] = await screen.findAllByRole('button', { name: 'No — 90 days' });
  none!.click();
  await next();
  await type('Price per head, £ (optional)', '950');
  await next();
  await screen.findByText('1 yes · 1 no');
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await getAnimal('0')).toMatchObject({ status: 'on_farm', maleType: 'steer', cameAssured: 1 });
  expect(await getAnimal(`tag-${NEW}`)).toMatchObject({ maleType: 'steer', cameAssured: 0, purchasePrice: 950 });
});

test('a tag of which a part is typed holds Next back wherever the farmer went meanwhile, and a whole one comes', async () => {
  const part = 'UK34123430001';
  const held = () => screen.findByText(`${part} isn't a whole tag number. Finish it, or clear the box.`);
  render(<Movement />);
  await toTheArrivals();
  await press('Type the number or scan the passport');
  const typing = 'Type the tag number';
  await type(typing, 'UK341234100017');
  await screen.findByText('1 coming on');
  await type(typing, part);
  await next();
  await held();
  fireEvent.keyDown(await screen.findByLabelText(typing), { key: 'Enter' });
  await screen.findByText(`${part} isn't a whole tag number.`);

  await press('Typing or scanning · change');
  await next();
  await held();
  await press('Use the EID wand');
  const wand = 'Read the tags with the wand';
  await type(wand, `${part}826111111100001`); // the wand types after what stands there
  await screen.findByText('2 coming on');
  expect(await screen.findByLabelText(wand)).toHaveProperty('value', part);
  await next();
  await held();

  await press('Back');
  await next();
  expect(await screen.findByLabelText(typing)).toHaveProperty('value', part);
  await type(typing, '341234 300019');
  await next();
  await screen.findByText('What are they?');
  await press('All steers');
  await press('Back');
  await screen.findByText('3 coming on');
});

test('a dead animal doesn’t come on, and one that just left does only if it came back: else their pages take it back', async () => {
  const [DEAD, SOLD, HOME] = ['UK341234100017', 'UK341234200018', 'UK341234300019'];
  await keepAnimals({ tag: DEAD }, { tag: SOLD }, { tag: HOME });
  await recordDeath({ animalId: '0', date: '2026-10-05' });
  await recordMovements(['1', '2'], { direction: 'off', place: 'Hawes', date: '2026-10-05' });
  render(<Movement />);
  await toTheArrivals();
  await press('Use the EID wand');
  for (const [i, tag] of [SOLD, HOME, NEW].entries()) {
    await type('Read the tags with the wand', tag.replace('UK', '826'));
    await screen.findByText(`${i + 1} coming on`);
  }
  await type('Read the tags with the wand', DEAD.replace('UK', '826'));
  await screen.findByText('UK 341234 100017 is down as dead');
  expect(screen.queryByText(/^Added/)).toBeNull();
  const leads = async (button: string, id: string, left: string) => {
    await next();
    await screen.findByText('Say first what became of the one above.');
    await press(button);
    await screen.findByText(left);
    expect(router.push).toHaveBeenLastCalledWith({ pathname: '/animal/[id]', params: { id } });
  };
  await leads('It isn’t dead', '0', '3 coming on');
  screen.getAllByRole('button', { name: 'It came back' })[1]!.click();
  await leads('It never left', '1', '2 coming on');
  await next();
  await press('All cows');
  await next(2);

  await recordDeath({ animalId: '2', date: '2026-10-05' }); // on another phone
  await press('Save — done');
  await expect.poll(() => asked.at(-1)?.title).toBe('Nothing saved');
  expect(asked.at(-1)?.message).toMatch(/^Your register has UK 341234 300019 as dead\./);
  expect(await animalsHere()).toEqual([]);
});

test('a cow of the farm that the wand reads beside the arrivals isn’t told to have come on, unless she did', async () => {
  await keepAnimals({ tag: 'UK341234100017' }, { tag: 'UK341234200018' });
  render(<Movement />);
  await toTheArrivals();
  await press('Use the EID wand');
  for (const tag of ['UK341234100017', 'UK341234200018']) {
    await type('Read the tags with the wand', tag.replace('UK', '826'));
    await screen.findByText(`${spacedTag(tag)} is on your farm already`);
  }
  await next();
  await screen.findByText('Say first what became of the one above.');
  screen.getAllByRole('button', { name: 'Leave it out' })[0]!.click();
  await screen.findByText('1 coming on');
  await press('It did come on');
  await next();
  await press('Cow');
  await next(2);
  await press('Save — done');
  await expect.poll(() => asked.at(-1)?.title).toBe('Done');
  expect((await reportsDue()).map(({ animalId }) => animalId)).toEqual(['1']);
});

test('a photo holds Next back while it is read, and once its step was left changes nothing', async () => {
  await deviceKey();
  host.answers['/api/receipt-scan'] = { passports: { tags: [NEW], details: [{ tag: NEW, sex: 'male' }] } };
  let answer = () => {};
  const until = new Promise<void>((now) => (answer = now));
  let reached = 0;
  host.fault = (path) => (path === '/api/receipt-scan' ? (reached++, { until }) : undefined);
  const photograph = async () => {
    photos.push({ base64: 'AAAA', address: 'file:///photo.jpg' });
    answers.push('Photograph it');
    await press('Scan or photograph the passport');
  };
  render(<Movement />);
  await toTheArrivals();
  await press('Type the number or scan the passport');
  await photograph();
  await screen.findByRole('button', { name: 'Reading the photo…' });
  expect(screen.queryByRole('button', { name: 'Next' })).toBeNull();
  await expect.poll(() => reached).toBe(1);
  const before = asked.length;
  await press('Back');
  answer();
  await next();
  await press('Type the number or scan the passport');
  await photograph();
  await screen.findByText('1 coming on');
  expect(asked.slice(before).map(({ title }) => title)).toEqual(['The passport', 'Read the passports']);
  await next();
  await screen.findByText('What is it?');
  expect(screen.queryByRole('button', { name: 'Heifer' })).toBeNull();
  expect(await listAnimals()).toEqual([]);
});
