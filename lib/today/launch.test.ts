import { beforeEach, expect, test, vi } from 'vitest';

// What a launch starts, in the order in which it does. A name in `failing` fails when its turn comes.
const calls: string[] = [];
const failing = new Set<string>();
const answers: Record<string, unknown> = {};
const step = (name: string) => async () => {
  calls.push(name);
  if (failing.has(name)) throw new Error(name);
  return answers[name];
};

vi.mock('@/lib/link/phone/crash', () => ({ flushPendingCrash: step('crash') }));
vi.mock('@/lib/store/land/areaUnit', () => ({ loadAreaUnit: step('unit') }));
vi.mock('@/lib/link/farm/aboutYou', () => ({ loadRegion: step('region'), needsAboutYou: step('about you') }));
vi.mock('@/lib/link/sync/sync', () => ({ armAutoSync: () => calls.push('arm'), syncNow: step('sync') }));
vi.mock('@/lib/link/waiting/voice', () => ({ flushVoiceQueue: step('voice') }));
vi.mock('./reminders', () => ({ rescheduleDeadlineNotifications: step('reminders') }));
vi.mock('@/lib/link/phone/push', () => ({ registerPush: step('push') }));
vi.mock('@/lib/staff/worker', () => ({ isWorkerPhone: step('worker'), loadRole: step('role') }));
vi.mock('@/lib/link/farm/testFarm', () => ({ autoStartTestFarm: step('test farm') }));

beforeEach(() => {
  vi.resetModules();
  calls.length = 0;
  failing.clear();
});

const chain = () => calls.filter((name) => ['sync', 'voice', 'reminders', 'push'].includes(name));

test.each([[], ['crash', 'unit', 'role', 'region', 'sync', 'voice']])(
  'a launch does all its work, whatever fails: %s',
  async (...names) => {
    names.forEach((name) => failing.add(name));
    const { launch, launchStep } = await import('./launch');
    answers['about you'] = true;
    launch();
    expect(calls).toEqual(['crash', 'arm', 'unit', 'role', 'sync']);
    expect(launchStep.get()).toBe('checking');
    await vi.waitFor(() => expect(chain()).toEqual(['sync', 'voice', 'reminders', 'push']));
    expect(launchStep.get()).toBe('ask');

    const before = calls.length;
    launch(); // a browser drew the layout anew
    expect(calls).toHaveLength(before);
  },
);

test('the reminders know of a new day, and of what was saved just before the phone is put away, though no run has ended since', async () => {
  const { comeToFront, goToBack } = await import('@/lib/device/appState.node');
  const { launch } = await import('./launch');
  launch();
  await vi.waitFor(() => expect(chain()).toHaveLength(4));
  goToBack();
  expect(chain().slice(4)).toEqual(['reminders']);
  comeToFront();
  expect(chain().slice(5)).toEqual(['reminders']);
});

test('a question that can’t be answered opens the app', async () => {
  failing.add('about you');
  const { launch, launchStep } = await import('./launch');
  launch();
  await vi.waitFor(() => expect(launchStep.get()).toBe('done'));
});

test.each([
  { worker: true, after: ['worker'] },
  { worker: false, after: ['worker', 'test farm'] },
])('a test farm is tried once, and not on a worker’s phone ($worker)', async ({ worker, after }) => {
  answers.worker = worker;
  failing.add('test farm');
  const { welcome } = await import('./launch');
  await welcome();
  await welcome();
  expect(calls).toEqual(after);
});
