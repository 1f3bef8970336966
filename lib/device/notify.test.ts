import { expect, test, vi } from 'vitest';

type Response = { actionIdentifier: string; notification: object };
const phone = vi.hoisted(() => ({
  runTask: async (_task: { data: Response }) => {},
  tell: (_response: Response) => {},
  first: null as Response | null,
}));
vi.mock('react-native', () => ({ Platform: { OS: 'android' } }));
vi.mock('expo-task-manager', () => ({
  defineTask: (_name: string, run: typeof phone.runTask) => (phone.runTask = run),
}));
vi.mock('expo-notifications', () => ({
  DEFAULT_ACTION_IDENTIFIER: 'tap',
  registerTaskAsync: async () => {},
  addNotificationResponseReceivedListener: (hear: typeof phone.tell) => (phone.tell = hear),
  getLastNotificationResponse: () => phone.first,
}));

const pressed = (actionIdentifier: string, content: object): Response => ({
  actionIdentifier,
  notification: { date: 1, request: { identifier: 'n', content: { title: 'Bill due', ...content } } },
});

test('Android’s task for a closed app lasts until the one work of a press is done, however often it is told', async () => {
  const { listenForActions } = await vi.importActual<typeof import('./notify')>('./notify.ts');
  phone.first = pressed('paid', { data: { billId: 'b' } });
  let finish = () => {};
  const act = vi.fn((_press: unknown) => new Promise<void>((done) => (finish = done)));
  listenForActions(act);
  let ended = false;
  const task = phone.runTask({ data: pressed('paid', { dataString: '{"billId":"b"}' }) }).then(() => (ended = true));
  phone.tell(phone.first);
  await new Promise((later) => setTimeout(later));
  expect([ended, act.mock.calls.length]).toEqual([false, 1]);
  expect(act.mock.calls[0]).toMatchObject([{ button: 'paid', notice: { title: 'Bill due', data: { billId: 'b' } } }]);

  finish();
  await task;
});
