import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inCache, readText, writeText } from '@/lib/device/files';
import { picks } from '@/lib/device/pickFile.node';
import { shared } from '@/lib/device/share.node';
import { recordDeath } from '@/lib/store/herd/animals';
import { recordWeight } from '@/lib/store/herd/events';
import { weightTable } from '@/lib/store/herd/weighings';
import Weights from '@/routes/weights';
import { params, press } from './setup';

freshFarm();

/** Lays a session's file ready to be chosen. */
async function lay(...lines: string[]) {
  const address = inCache('session.csv');
  await writeText(address, lines.join('\r\n'));
  picks.push({ name: 'session.csv', address });
}

const tagsShown = () => screen.getAllByText(/^\d{6}$/).map(({ textContent }) => textContent);

test('the weights, in three orders and as a spreadsheet', async () => {
  const [slow, quick, once] = [
    await born('UK341234 100001'),
    await born('UK341234 100003'),
    await born('UK341234 100002'),
  ];
  for (const [animal, date, kg] of [
    [slow, '2025-03-01', 500],
    [slow, '2025-03-11', 499],
    [quick, '2025-03-01', 300],
    [quick, '2025-03-11', 312.5],
    [quick, '2025-03-21', 325],
    [once, '2025-03-01', 610],
  ] as const)
    await recordWeight({ animalId: animal.id, date, kg });
  await born('UK341234 100009');

  render(<Weights />);
  await screen.findByText("3 weighed · since each one's last weighing");
  screen.getByText('0.57 kg/day'); // 1.25 and -0.10
  expect(tagsShown()).toEqual(['100003', '100001', '100002']);
  screen.getByText('325kg · 21/03/2025 · 3 weighings');
  screen.getByText('1.25 kg/day overall');
  await press('Heaviest');
  expect(tagsShown()).toEqual(['100002', '100001', '100003']);
  await press('Tag');
  expect(tagsShown()).toEqual(['100001', '100002', '100003']);

  await press('Spreadsheet');
  await expect.poll(() => shared.at(-1)?.title).toBe(`Weights ${todayIso()}.csv`);
  expect((await readText(shared.at(-1)!.address!)).split('\n')).toHaveLength(7);
});

test('a session is asked about, comes in whole, and never twice', async () => {
  params.herd = 'beef';
  const steer = await born('UK341234100001', { breed: 'LIM' });
  const ewe = await born('UK341234100002', { species: 'sheep' });
  const gone = await born('UK341234100003');
  await recordDeath({ animalId: gone.id, date: '2025-03-01' });
  await recordWeight({ animalId: ewe.id, date: '2025-03-05', kg: 70 });
  const lines = [
    'Tag,Weight,Date',
    'UK341234100001,412.5,05/03/2025',
    'UK341234100001,412.5,05/03/2025',
    'UK341234100001,430,',
    'UK341234100001,431,01/01/2999',
    'UK341234100002,70,05/03/2025',
    'UK341234100003,300,05/03/2025',
    ...['UK341234999991,1', 'UK341234999992,1', 'UK341234999993,1', 'no tag,5'],
  ];

  render(<Weights />);
  await screen.findByText('No weights yet');
  await lay(...lines);
  answers.push('Add 3');
  await press('Import a session');
  await screen.findByText(/^431kg/);
  expect(asked.at(-1)).toMatchObject({
    title: '3 weights to add',
    message: [
      '5 match animals on your farm.',
      '2 are on record already — left out.',
      "4 aren't on your farm (UK341234100003, UK341234999991, UK341234999992…) — left out.",
      '1 line had no tag or weight.',
      '2 lines without a usable day — put down as today.',
      '05/03/2025 is read as 5 Mar 2025.',
    ].join('\n'),
  });
  const weighed = async () =>
    (await weightTable()).flatMap(({ animal, weighings }) =>
      weighings.map(({ date, kg }) => `${animal.id} ${date} ${kg}`),
    );
  const today = [430, 431].map((kg) => `${steer.id} ${todayIso()} ${kg}`);
  const once = [`${steer.id} 2025-03-05 412.5`, ...today, `${ewe.id} 2025-03-05 70`];
  expect((await weighed()).sort()).toEqual(once.sort());
  expect(tagsShown()).toEqual(['100001']);

  await lay(...lines);
  answers.push('Add 0');
  await press('Import a session');
  await expect.poll(() => asked.at(-1)?.title).toBe('0 weights to add');
  expect(await weighed()).toHaveLength(4);

  await lay('what is this?');
  await press('Import a session');
  await expect.poll(() => asked.at(-1)?.title).toBe("Couldn't read that file");
});
