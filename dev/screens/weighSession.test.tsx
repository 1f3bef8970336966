import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { withFault } from '@/dev/wholeOrNot';
import { addDays, todayHere } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { comeToFront } from '@/lib/device/appState.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { putScans } from '@/lib/herd/tags/scanned';
import { recentEvents, recordWeight } from '@/lib/store/herd/events';
import { setMeta } from '@/lib/store/meta';
import { setState } from '@/lib/weighing/scales/scaleNews';
import { keptWeights } from '@/lib/weighing/session/keptWeights';
import Weight from '@/routes/new/weight';
import { next, press, router, type } from './setup';

freshFarm();

const today = todayHere();
const TAG = 'Tag — the last few digits will do';
const ANIMALS = [{ tag: 'UK349217100124', breed: 'LIM', sex: 'male' }, { tag: 'UK349217110124' }] as const;

const returnIn = async (label: string) => fireEvent.keyDown(await screen.findByLabelText(label), { key: 'Enter' });
const start = async () => {
  await next(2);
  await press('Start weighing');
};
const weigh = async (tag: string, kg: string) => {
  await type(TAG, tag);
  await returnIn(TAG);
  await type('Weight', kg);
  await press('Add');
};
const saved = async () =>
  (await recentEvents()).map(({ animalId, happenedAt, details }) => `${animalId} ${happenedAt} ${details}`).sort();

test('the scales are connected first, unless weights are typed in', async () => {
  render(<Weight />);
  await next();
  await press('Connect scales');
  await next();
  await screen.findByText('Connect the scales first, or choose to type the weights in.');
  await press('Connect scales — weights fill themselves in ›');
  expect(router.push).toHaveBeenLastCalledWith('/scales');
  await press('Type weights in');
  await next();
  await press('EID wand');
  await press('Connect the wand');
  expect(router.push).toHaveBeenLastCalledWith('/devices');
});

test('with scales connected the farmer says where each tag is read, and may change it as he weighs', async () => {
  setState({ status: 'connected', name: 'Head' });
  try {
    render(<Weight />);
    await start();
    await screen.findByText('Say where each tag is read.');
    await press('Before the scales');
    await press('Start weighing');
    await press('Tags read before the scales');
    await press('On the scales');
    await screen.findByText('Tags read on the scales');
    expect(screen.queryByText('Where is each tag read?')).toBeNull();
    await expect.poll(keptWeights).toMatchObject({ tagsRead: 'on' });
  } finally {
    act(() => setState({ status: 'idle' }));
  }
});

test('scales that are connected later don’t count before that is said', async () => {
  await keepAnimals(...ANIMALS);
  render(<Weight />);
  await start();
  await weigh('00124', '412');
  expect(screen.queryByText('Where is each tag read?')).toBeNull();
  act(() => setState({ status: 'connected', name: 'Head' }));
  try {
    await screen.findByText('No weight counts yet: say where tags are read');
    await press('On the scales');
    await screen.findByText('Steady weights add themselves');
  } finally {
    act(() => setState({ status: 'idle' }));
  }
});

test('animals are found by their last digits, weighed and saved at once; one weighed again stands there once', async () => {
  await keepAnimals(...ANIMALS);
  await recordWeight({ animalId: '0', kg: 400, date: addDays(today, -10) });
  render(<Weight />);
  await start();
  await screen.findByText(`Weigh session · ${fmtDate(today)}`);
  await press('Add');
  await expect.poll(() => asked.at(-1)?.title).toBe('Which animal?');
  await type(TAG, '0124');
  await returnIn(TAG);
  await screen.findByText('2 end in 0124 — which one?');
  await press('UK349217100124');
  await screen.findByText('LIM · male');
  await press('Add');
  await expect.poll(() => asked.at(-1)?.title).toBe('How heavy?');
  await type('Weight', '412,5');
  await press('Add');
  await screen.findByText('Last 400 kg · 1.25 kg/day');

  await weigh('10124', '390');
  await screen.findByText('First weighing');
  await weigh('00124', '415');
  await screen.findByText('UK349217100124 weighed again — the new weight replaces the first.');
  await screen.findByText('2 weighed');
  await type(TAG, '999');
  await returnIn(TAG);
  await screen.findByText("999 isn't on your farm");

  await press('Save — done (2)');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await saved()).filter((line) => line.includes(today))).toEqual([
    `0 ${today} Weighed — 415kg`,
    `1 ${today} Weighed — 390kg`,
  ]);
});

test('a save that fails says so and loses nothing', async () => {
  await keepAnimals(...ANIMALS);
  render(<Weight />);
  await start();
  await weigh('00124', '412');
  await weigh('10124', '390');
  await expect.poll(async () => (await keptWeights())?.weighed).toHaveLength(2);
  await withFault(3, async () => {
    await press('Save — done (2)');
    await expect.poll(() => asked.at(-1)?.title).toBe("Didn't save");
  });
  expect(await saved()).toEqual([]);
  await press('Save — done (2)');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await saved()).toHaveLength(2);
});

test('Stop asks what becomes of the weights', async () => {
  await keepAnimals(...ANIMALS);
  render(<Weight />);
  await start();
  await press('Stop');
  await screen.findByText('Start a weigh session');
  await start();
  await weigh('00124', '412');
  await weigh('10124', '390');
  await press('Take UK349217110124 off');
  answers.push('Keep weighing', 'Throw them away', 'Save them');
  await press('Stop');
  await expect.poll(() => asked.at(-1)?.message).toBe('1 weighed and not saved yet.');
  await press('Stop');
  await start();
  await screen.findByText('Nothing weighed yet');
  await weigh('00124', '420');
  await press('Stop');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await saved()).toEqual([`0 ${today} Weighed — 420kg`]);
});

test('unsaved weights are there when the screen opens again; those of another day are settled first', async () => {
  await keepAnimals(...ANIMALS);
  const first = render(<Weight />);
  await start();
  await weigh('00124', '412');
  await expect.poll(async () => (await keptWeights())?.weighed).toHaveLength(1);
  first.unmount();
  putScans('weigh-session', ['UK349217110124']); // by the camera
  const again = render(<Weight />);
  await screen.findByText('412 kg');
  await type('Weight', '390');
  await press('Add');
  await expect.poll(async () => (await keptWeights())?.weighed).toHaveLength(2);
  again.unmount();

  const yesterday = addDays(today, -1);
  await setMeta('weighing', { ...(await keptWeights()), day: yesterday });
  answers.push('Save them');
  render(<Weight />);
  await screen.findByText('Start a weigh session');
  await expect.poll(() => asked.at(-1)?.title).toBe(`Weights from ${fmtDate(yesterday)}`);
  await expect.poll(saved).toEqual([`0 ${yesterday} Weighed — 412kg`, `1 ${yesterday} Weighed — 390kg`]);
  await start();
  await screen.findByText(`Weigh session · ${fmtDate(today)}`);
});

test('weights of today don’t get the day on which the session was begun', async () => {
  await keepAnimals(...ANIMALS);
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    vi.setSystemTime(new Date(2026, 2, 4, 17));
    render(<Weight />);
    await start();
    await weigh('00124', '412');
    await screen.findByText('1 weighed');
    vi.setSystemTime(new Date(2026, 2, 5, 8));
    answers.push('Save them');
    act(comeToFront);
    await expect.poll(saved).toEqual(['0 2026-03-04 Weighed — 412kg']);
    await screen.findByText('Start a weigh session');
    await start();
    await screen.findByText('Weigh session · 05/03/2026');
  } finally {
    vi.useRealTimers();
  }
});

test('an animal registered meanwhile is found', async () => {
  await keepAnimals(ANIMALS[0]);
  render(<Weight />);
  await start();
  await act(() => keepAnimals({ ...ANIMALS[1], id: 'new' }));
  await expect
    .poll(async () => {
      await type(TAG, '10124');
      await returnIn(TAG);
      return screen.queryByText("10124 isn't on your farm");
    })
    .toBeNull();
  await type('Weight', '390');
  await press('Add');
  await screen.findByText('390 kg');
});
