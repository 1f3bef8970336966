import { fireEvent, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { renameTable } from '@/dev/renameTable';
import { todayHere, todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { clipboard } from '@/lib/device/clipboard.node';
import { camera } from '@/lib/device/CodeCamera.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { opened } from '@/lib/device/links.node';
import { takeScan } from '@/lib/herd/tags/scanned';
import { write } from '@/lib/store/db';
import { getAnimal, listAnimals, markPassportApplied } from '@/lib/store/herd/animals';
import { cowBreeding, recordBreeding } from '@/lib/store/herd/breeding';
import { animalEvents, recentEvents } from '@/lib/store/herd/events';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import AnimalDetail from '@/routes/animal/[id]';
import CalfDetails from '@/routes/calf-details';
import Birth from '@/routes/new/birth';
import Note from '@/routes/new/note';
import Scan from '@/routes/scan';
import { next, params, pick, press, router, type } from './setup';

freshFarm();

const DAM = 'UK341234100017';
/** From here on nothing that has a history can be saved, until it is mended. */
const breakHistory = () => write((db) => db.run('ALTER TABLE events RENAME TO lost'));
const mendHistory = () => write((db) => db.run('ALTER TABLE lost RENAME TO events'));
const saidNot = { title: "Didn't save", message: 'Try again in a minute.' };

test('a calf whose save fails leaves nothing, and is saved once by the next press', async () => {
  const cow = await born(DAM, { breed: 'Limousin' });
  await recordBreeding([
    { species: 'cattle', kind: 'served', happenedOn: '2026-01-01', animalId: cow.id, animalTag: DAM, sire: 'LIM' },
  ]);
  render(<Birth />);
  await next(2);
  await press('Use the EID wand');
  await type("Dam's tag", '826341234100017');
  await next();
  await screen.findByText('The calf goes down as Limousin.');
  await next(3);
  await breakHistory();
  await press('Save — done');
  await expect.poll(() => asked.pop()).toMatchObject(saidNot);
  expect(await listAnimals()).toHaveLength(1);

  await mendHistory();
  answers.push('Not now');
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  const [calf, ...others] = await listAnimals();
  expect([calf, others.length]).toMatchObject([{ tag: '', damTag: DAM, breed: 'LIM', dob: todayHere() }, 1]);
});

test('of cows with the same end of a tag one is tapped, and the sire that her service names can be taken off', async () => {
  const cow = await born(DAM);
  await born('UK341234200017');
  await recordBreeding([
    { species: 'cattle', kind: 'served', happenedOn: '2020-01-01', animalId: cow.id, animalTag: DAM, sire: 'LIM' },
  ]);
  render(<Birth />);
  await next(2);
  await press('Type her number or scan her passport');
  await type("Dam's tag", '0017');
  await screen.findAllByRole('button', { name: /^Mother/ });
  await next();
  await screen.findByText('Several cows have that in their tag. Tap hers.');
  await press('Mother UK 341234 100017');
  await next();
  await screen.findByText('The calf goes down as Limousin X.');
  await press('Limousin');
  await next(2);
  await press(/^Date of birth/);
  fireEvent.keyDown(await screen.findByRole('spinbutton', { name: 'Year' }), { key: 'ArrowDown' });
  await press('Done');
  await press('Back');
  await press('Back');
  expect(await screen.findByText(/^Tap one\./)).toBeTruthy();
});

test('a sire proposed while the tag was half typed goes with the cow that it fitted', async () => {
  const cow = await born('UK341234100031');
  await born('UK341234100311');
  await recordBreeding([
    { species: 'cattle', kind: 'served', happenedOn: '2026-01-01', animalId: cow.id, animalTag: cow.tag, sire: 'LIM' },
  ]);
  render(<Birth />);
  await next(2);
  await press('Type her number or scan her passport');
  await type("Dam's tag", '31');
  await next();
  await screen.findByText('The calf goes down as Limousin X.');
  await press('Back');
  await type("Dam's tag", '311');
  await next();
  expect(await screen.findByText(/^Tap one\./)).toBeTruthy();
});

test('a calf takes no tag that another animal has, nor a male’s for its mother’s', async () => {
  await born(DAM);
  const [steer, free] = ['UK341234200018', 'UK341234300019'];
  await born(steer, { sex: 'male', dob: '2024-05-03' });
  render(<Birth />);
  await next(2);
  await press('Type her number or scan her passport');
  await type("Dam's tag", steer);
  await next();
  await screen.findByText('UK 341234 200018 is a male on your register, so it can’t be the mother.');
  await type("Dam's tag", '100017');
  await next(2);
  await type('New tag number', DAM);
  await next();
  await screen.findByText('UK 341234 100017 is its mother’s tag.');
  await type('New tag number', steer.replace('UK', ''));
  await next();
  await screen.findByText('UK 341234 200018 is on your register already: male, born 3 May 2024.');
  await type('New tag number', free);
  await next(2);

  await born(free); // on another phone
  await press('Save — done');
  await expect
    .poll(() => asked.pop())
    .toEqual(expect.objectContaining({ title: 'Check the tag', message: expect.stringContaining('already') }));
  expect(await listAnimals()).toHaveLength(3);
});

test.each(['the farmer', 'the agent'])('until %s registers it, a calf takes what its birth lacks', async (who) => {
  await setFilingManagedByUs(who === 'the agent');
  const cow = await born(DAM, { dob: '2023-03-01' });
  const calf = await born('300114', { damTag: '17', dob: '2026-10-05' });
  params.id = calf.id;
  render(<AnimalDetail />);
  await screen.findByText(/^It’s down as 300114, which isn’t a whole tag number\./);
  const heard = async (tag: string) => {
    await type('Tag number', tag);
    await press('Save the tag');
    return expect.poll(() => asked.pop()?.message);
  };
  await (await heard('30011')).toBe("30011 isn't a whole tag number.");
  await (await heard(DAM)).toBe('UK 341234 100017 is on your register already: heifer, born 1 Mar 2023.');
  await type('Tag number', '341234 300114');
  await press('Save the tag');
  await expect.poll(() => screen.queryByText('Needs its tag')).toBeNull();

  await press('Type her number or scan her passport');
  await type("Dam's tag", '0017');
  await press('Save her tag');
  await expect.poll(() => screen.queryByText('Its mother')).toBeNull();
  await press('Limousin');
  await press('Cross');
  await press('Save the breed');
  await expect.poll(() => screen.queryByText('Its breed')).toBeNull();
  expect(await getAnimal(calf.id)).toMatchObject({ tag: 'UK341234300114', damTag: 'UK 341234 100017', breed: 'LIMX' });
  expect((await animalEvents(calf.id)).map(({ details }) => details)).toEqual(['Born — dam UK 341234 100017']);

  // For her it is as if she had been named on the day.
  const dam = (await getAnimal(cow.id))!;
  expect(dam).toMatchObject({ femaleType: 'cow', groupName: 'Breeding' });
  expect((await cowBreeding(dam)).lastCalved).toBe('2026-10-05');
  expect((await animalEvents(cow.id))[0]).toMatchObject({ happenedAt: '2026-10-05', type: 'note' });
});

test('once it is registered, nothing of a birth is asked for or changed', async () => {
  const calf = await born('300114', { damTag: '17' });
  await markPassportApplied(calf.id);
  params.id = calf.id;
  render(<AnimalDetail />);
  await screen.findByText('Dam: 17');
  for (const heading of ['Needs its tag', 'Its mother', 'Its breed']) expect(screen.queryByText(heading)).toBeNull();
});

test.each([
  ['GB-SCT', 'Passport to sort', 'ScotEID', 'Mark passport applied'],
  ['GB-NIR', 'Birth to register', 'NIFAIS', 'Mark birth registered'],
])('in %s a calf’s page names its own register', async (region, heading, register, done) => {
  setPack(region);
  onTestFinished(() => setPack('GB-ENG'));
  const calf = await born('UK341234300114', { damTag: DAM, breed: 'LIM' });
  params.id = calf.id;
  const { container } = render(<AnimalDetail />);
  await screen.findByText(heading);
  await press('Copy its details');
  await expect.poll(() => asked.pop()?.message).toContain('Calf UK341234300114');
  expect(container.textContent).toContain(`Register the birth with ${register} within 27 days.`);
  expect(container.textContent).not.toMatch(region === 'GB-NIR' ? /BCMS|CTS|passport/i : /BCMS|CTS/);
  await press(done);
  await expect.poll(() => screen.queryByText(heading)).toBeNull();
});

test('what is kept of a calving is one save', async () => {
  const calf = await born(DAM, { dob: '2026-10-05' });
  Object.assign(params, { id: calf.id, dob: '2026-10-05', tag: DAM });
  render(<CalfDetails />);
  await press('Vet');
  await press('Hard pull');
  await press('Tubed');
  await next();
  await type('Kilos', '38,5');
  await next(2);
  await write((db) =>
    db.run(`CREATE TRIGGER no_notes BEFORE INSERT ON events WHEN NEW.type = 'note'
    BEGIN SELECT RAISE(ABORT, 'full'); END`),
  );
  await press('Save — onto the calf');
  await expect.poll(() => asked.pop()).toMatchObject(saidNot);
  expect(await animalEvents(calf.id)).toHaveLength(1);
  await write((db) => db.run('DROP TRIGGER no_notes'));
  await press('Save — onto the calf');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await animalEvents(calf.id)).map(({ details, happenedAt }) => [details, happenedAt])).toEqual([
    ['Calving: hard pull · Tubed', '2026-10-05'],
    ['Weighed — 38.5kg', '2026-10-05'],
    ['Born — dam ', '2026-10-05'],
  ]);
});

test('a note needs words; without an animal it is the farm’s', async () => {
  await born('', { damTag: DAM });
  render(<Note />);
  await pick(/^Untagged calf/);
  await pick(/^Untagged calf/);
  await press('Save — done');
  await expect.poll(() => asked.pop()?.title).toBe('One thing needed');
  await type('The note (tip: use the mic on your keyboard)', ' Gate left open ');
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await recentEvents(1))[0]).toMatchObject({ details: 'Gate left open', animalId: null, type: 'note' });
});

test('a note is saved by a button that nothing moves, and though the animals can’t be read', async () => {
  await born('', { damTag: DAM });
  const { unmount } = render(<Note />);
  await screen.findByText('Save — done');
  screen.getByText(/^Untagged calf/); // above it, and there before
  unmount();

  await renameTable('animals', 'lost');
  render(<Note />);
  await screen.findByText('This didn’t load');
  await type('The note (tip: use the mic on your keyboard)', 'Gate left open');
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
});

test('the passport’s details are copied, or shown to be read out, and marked done', async () => {
  const calf = await born(DAM, { sex: 'male', breed: 'Limousin', damTag: 'UK341234200018' });
  params.id = calf.id;
  render(<AnimalDetail />);
  answers.push('Ring BCMS instead');
  await press('Tell BCMS');
  await expect.poll(() => opened.pop()).toBe('tel:03450111212');
  expect(asked.pop()).toMatchObject({ title: 'Copied', message: expect.stringContaining(clipboard.text) });

  answers.push('Not now');
  await press('Tell BCMS');
  await expect.poll(() => asked.pop()?.title).toBe('Copied');
  expect(opened).toEqual([]);

  Object.defineProperty(clipboard, 'text', { writable: false });
  answers.push('Open CTS Online');
  await press('Tell BCMS');
  await expect.poll(() => opened.pop()).toMatch(/^https:/);
  expect(asked.pop()).toMatchObject({ title: "Couldn't copy it", message: expect.stringContaining(clipboard.text) });

  await press('Steer');
  await screen.findByText('Kind: steer');
  await press('Mark passport applied');
  await expect.poll(() => screen.queryByText('Passport to sort')).toBeNull();
  expect(await getAnimal(calf.id)).toMatchObject({ maleType: 'steer', passportAppliedAt: todayIso() });
});

test('the first barcode in view is handed over, and only that one', async () => {
  Object.assign(camera, { state: 'ask', answer: 'open' });
  params.field = 'dam';
  render(<Scan />);
  await press('Allow the camera');
  await screen.findByText(/it reads itself/);
  for (const code of [' ', ` ${DAM} `, 'another']) camera.read(code);
  expect([takeScan('dam'), router.back.mock.calls.length]).toEqual([DAM, 1]);
});
