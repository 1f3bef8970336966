import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { letIn, signInCode } from '@/lib/account/desk';
import { comeToFront } from '@/lib/device/appState.node';
import { camera } from '@/lib/device/CodeCamera.node';
import { asked } from '@/lib/device/dialogBox.node';
import { saveAboutYou } from '@/lib/link/farm/aboutYou';
import { closeAccount, createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { hostUrl } from '@/lib/link/request';
import { syncNow } from '@/lib/link/sync/sync';
import { write } from '@/lib/store/db';
import { removeMeta } from '@/lib/store/meta';
import Desk from '@/routes/desk';
import { press, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void Object.assign(camera, { state: 'open', answer: 'open' }));

/** A computer's browser at the sign-in page: what it reads there, and the code in its QR code. */
async function computer() {
  const first = await fetch(hostUrl('/desk'));
  const cookie = first.headers.get('set-cookie')!.split(';')[0]!;
  const { code } = host.db.prepare('SELECT code FROM desks ORDER BY madeAt DESC, rowid DESC').get() as { code: string };
  const read = async () => (await fetch(hostUrl('/desk'), { headers: { cookie } })).text();
  return { read, qr: `${hostUrl('/desk')}?c=${code}` };
}

async function scan(text: string) {
  await press('Scan the code');
  await screen.findByRole('button', { name: 'Cancel' });
  camera.read(text);
}

test.each([
  ['https://tavrel.example/desk?C=ab12', 'AB12'],
  ['anything&x=1&c=AB-12', 'AB'],
  ['?c=&c=Z9', 'Z9'],
  ['https://tavrel.example/desk?code=AB12', null],
  ['c=AB12', null],
])('of the QR code %s the sign-in code is %s', (text, code) => expect(signInCode(text)).toBe(code));

test('a computer is signed in by its code, which works once, and out again', async () => {
  await createFarmBackup('Hill <b>Farm</b>');
  await saveAboutYou('Jo', '07700 900123');
  const [desk, other] = [await computer(), await computer()];
  render(<Desk />);
  await screen.findByText('None yet.');
  await scan('https://tavrel.example/r/AB12CD');
  camera.read(desk.qr);
  camera.read(other.qr); // still in view: one press lets in one computer
  await screen.findByText('The computer is signed in to Hill <b>Farm</b>.');
  await screen.findByText('Let in by Jo');
  await screen.findByText(/^Last used \d{4}-\d\d-\d\d$/);
  expect(await desk.read()).toContain('Signed in to Hill &lt;b&gt;Farm&lt;/b&gt;');
  expect(await other.read()).toContain('Sign in with your phone');
  expect(await (await fetch(desk.qr)).text()).toContain('Sign in with your phone'); // who films the screen has nothing

  await press('Sign out Let in by Jo');
  await screen.findByText('None yet.');
  expect(screen.queryByText(/is signed in to/)).toBeNull();
  expect(await desk.read()).toContain('This computer isn’t signed in');
  await scan(desk.qr);
  await expect
    .poll(() => asked.pop())
    .toMatchObject({ title: 'Didn’t work', message: expect.stringMatching(/^That code was used already/) });

  host.clock.daysAhead = 1;
  await scan(other.qr);
  await expect
    .poll(() => asked.pop())
    .toMatchObject({ title: 'Didn’t work', message: expect.stringMatching(/or is too old/) });
  expect(await other.read()).toContain('This computer isn’t signed in');
});

test('a code that one farm used lets no other in, and the same request come twice is one', async () => {
  await createFarmBackup('Hill Farm');
  const desk = await computer();
  host.fault = (path) => (path === '/api/desk' ? 'twice' : undefined);
  const first = render(<Desk />);
  await scan(desk.qr);
  await screen.findByText('The computer is signed in to Hill Farm.');
  expect(await screen.findAllByText(/^Last used/)).toHaveLength(1);
  await scan('?c=NOBODY');
  await expect.poll(() => asked.pop()?.title).toBe('Didn’t work');
  expect(screen.queryByText(/is signed in to/)).toBeNull(); // it would read as this one's
  first.unmount();

  await write((db) => removeMeta('farmCode', db));
  await createFarmBackup('Vale Farm');
  host.fault = () => undefined;
  render(<Desk />);
  await screen.findByText('None yet.');
  await scan(desk.qr);
  await expect.poll(() => asked.pop()?.title).toBe('Didn’t work');
  expect(await desk.read()).toContain('Signed in to Hill Farm');
});

test('a list that didn’t load isn’t called empty, and what may still be open is said', async () => {
  await createFarmBackup('Hill Farm');
  const desk = await computer();
  let fault: 'lost' | 'reply lost' | undefined = 'lost';
  host.fault = (path) => (path === '/api/desk' ? fault : undefined);
  render(<Desk />);
  expect(await screen.findAllByText(/^The list didn’t load/)).toHaveLength(2);
  expect(screen.queryByText('None yet.')).toBeNull();
  fault = undefined;
  (await screen.findAllByRole('button', { name: 'Try again' }))[0]!.click();
  await screen.findByText('None yet.');

  fault = 'reply lost';
  await scan(desk.qr);
  await expect
    .poll(() => asked.pop())
    .toMatchObject({ title: 'No answer came', message: expect.stringMatching(/may be signed in all the same/) });
  await screen.findByText(/^The list didn’t load/); // and not that there is none
  fault = undefined;
  await press('Try again');
  await screen.findByText('Computer');

  await type('Email', ' Jo@Accounts.Example ');
  await press('Add');
  await screen.findByText('jo@accounts.example');
  fault = 'lost';
  await press('Sign out Computer');
  await expect.poll(() => asked.pop()?.title).toBe('It may still be signed in');
  await press('Take jo@accounts.example off the list');
  await expect.poll(() => asked.pop()?.title).toBe('jo@accounts.example may still get in');
  fault = undefined;
  await press('Take jo@accounts.example off the list');
  await expect.poll(() => screen.queryByText('jo@accounts.example')).toBeNull();
  await screen.findByText(/^jo@accounts\.example gets no more links\. A computer that they use may still be signed in/);
  await press('Sign out Computer');
  await expect.poll(() => screen.queryByText(/gets no more links/)).toBeNull();
});

test('a phone out of the pocket shows whom another let in meanwhile, and nobody once the farm is closed there', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const { qr } = await computer();
  render(<Desk />);
  await screen.findByText('None yet.');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await letIn(signInCode(qr)!);
  });
  comeToFront();
  await screen.findByText(/^Last used/);

  await onPhone('partner', closeAccount);
  await expect(syncNow()).rejects.toThrow('Unknown farm code');
  comeToFront();
  await screen.findByText('None yet.');
});

test('what is no address is refused and stays in its box', async () => {
  await createFarmBackup('Hill Farm');
  render(<Desk />);
  await screen.findByText('None yet.');
  await type('Email', 'jo at home');
  await press('Add');
  await expect
    .poll(() => asked.pop())
    .toMatchObject({ title: 'Didn’t work', message: expect.stringMatching(/address doesn’t look right/) });
  expect(screen.getByLabelText<HTMLInputElement>('Email').value).toBe('jo at home');
});

test('a phone without a farm lets nobody in, and one without its camera is told how to turn it on', async () => {
  const desk = await computer();
  render(<Desk />);
  await screen.findByText('None yet.');
  await scan(desk.qr);
  await expect.poll(() => asked.pop()?.message).toBe('This phone isn’t on a farm yet.');
  camera.state = 'refused';
  await press('Scan the code');
  await screen.findByText(/The camera is turned off for Tavrel. Allow it/);
  await press('Allow the camera');
  await press('Cancel');
  await screen.findByText('Sign a computer in');
});
