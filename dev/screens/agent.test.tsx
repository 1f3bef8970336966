import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { setOffline } from '@/lib/device/network.node';
import { keepKeeper } from '@/lib/herd/filing/agent';
import { deviceKey } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { getFilingManagedByUs, setFilingManagedByUs } from '@/lib/store/herd/reports';
import { meta, setMeta } from '@/lib/store/meta';
import AppointAgent from '@/routes/appoint-agent';
import BcmsLogin from '@/routes/bcms-login';
import YourData from '@/routes/your-data';
import { press, router, type } from './setup';

freshFarm();
const host = freshHost();
afterEach(() => setOffline(false));

const KEEPER = { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' };
const send = () => press('Sign and send to BCMS');
const told = () => expect.poll(() => asked.pop()?.title);

function draw() {
  const pad = screen.getByText('Sign here with your finger').parentElement!.parentElement!;
  fireEvent.mouseDown(pad, { clientX: 10, clientY: 20 });
  fireEvent.mouseMove(pad, { clientX: 30, clientY: 40, buttons: 1 });
  fireEvent.mouseUp(pad);
}

/** Draws until it is there: a pad that has only just come up takes no finger yet. */
const sign = () =>
  waitFor(() => {
    if (!screen.queryByText('Clear and sign again')) draw();
    screen.getByText('Clear and sign again');
  });

test('the form asks for what it lacks, a thing at a time, and keeps nothing before the farm is backed up', async () => {
  render(<AppointAgent />);
  await type('CPH number', '12/345/678');
  await send();
  await told().toBe('CPH number');
  await type('CPH number', ' 12/345/6789/01 ');
  await send();
  await told().toBe('Your name');
  await type('Your name — title, initials, surname', 'Mr S Thornton');
  await send();
  await told().toBe('Your address');
  await type('Holding address, with postcode', 'Beck House');
  await send();
  await told().toBe('Sign it');
  await sign();
  await send();
  await told().toBe('Back up first');
  expect(await meta('cph')).toBe('');
});

const DIDNT = "Didn't send";
const UNKNOWN = ['No answer', /^We don't know whether your form arrived/] as const;
const FULL = new Refused(409, { error: 'That holding has another agent.' });

test.each<[what: string, befalls: Fault | object | undefined, title: string, message: RegExp | string]>([
  ['is emailed', undefined, 'Sent to BCMS', /^Your signed form has gone to BCMS/],
  ['is filed', {}, 'Signed and filed', 'The signed form is filed. We will send it on to BCMS.'],
  ['is refused', FULL, DIDNT, 'That holding has another agent.'],
  ['is refused without a word', new Refused(503), DIDNT, /^Tavrel didn't take the form \(503\)/],
  ['meets a web page', 'page', ...UNKNOWN],
  ['arrives and gets no answer', 'reply lost', ...UNKNOWN],
  ['has no signal', 'lost', DIDNT, 'Needs signal. Nothing was sent — try again when you have bars.'],
])('a form that %s', async (_, befalls, title, message) => {
  await createFarmBackup('Hill Farm');
  await keepKeeper(KEEPER);
  if (typeof befalls === 'string') host.fault = (path) => (path === '/api/gov' ? (befalls as Fault) : undefined);
  else host.answers['/api/gov'] = befalls;
  render(<AppointAgent />);
  await sign();
  setOffline(befalls === 'lost');
  await send();
  await expect.poll(() => asked.at(-1)).toMatchObject({ title, message: expect.stringMatching(message) });
  const isSent = /^S/.test(title);
  await screen.findByText(isSent ? 'Waiting for BCMS' : 'Clear and sign again');
  expect(!!(await meta('agentFormSentAt'))).toBe(isSent);
});

test('a phone on another farm than it says is told to sync', async () => {
  await deviceKey();
  await setMeta('farmCode', 'HILLTOPS');
  await keepKeeper(KEEPER);
  host.db.exec("INSERT INTO farms (code, name, refCode) VALUES ('HILLTOPS', 'Hill Farm', 'HILL')");
  render(<AppointAgent />);
  await sign();
  await send();
  await expect.poll(() => asked.at(-1)?.message).toBe('This phone is not on the farm it says. Sync it first.');
});

test('the keeper can mark the link as done, and undo it', async () => {
  await setMeta('agentFormSentAt', '2027-01-01');
  render(<AppointAgent />);
  answers.push('Not yet', 'Yes, confirmed');
  await press('BCMS have confirmed it — mark done');
  await told().toBe('Linked?');
  expect(await getFilingManagedByUs()).toBe(false);
  await press('BCMS have confirmed it — mark done');
  await press("Undo — I've removed Tavrel");
  await screen.findByText('Waiting for BCMS');
  expect(await getFilingManagedByUs()).toBe(false);
});

test('however far the appointment has come, it leads to the login', async () => {
  render(<AppointAgent />);
  const leads = async (standing: string) => {
    await screen.findByText(standing);
    await press(/^BCMS login/);
    expect(router.push.mock.calls.splice(0)).toEqual([['/bcms-login']]);
  };
  await leads("What you're signing");
  await act(() => setMeta('agentFormSentAt', '2027-01-01'));
  await leads('Waiting for BCMS');
  await act(() => setFilingManagedByUs(true));
  await leads('Tavrel is your agent');

  cleanup();
  render(<YourData />); // and there is still a way to it
  await press(/^Tavrel is your agent/);
  expect(router.push).toHaveBeenLastCalledWith('/appoint-agent');
});

test('the keeper’s details are one save', () => wholeOrNot(() => keepKeeper(KEEPER)));

test('a login needs all three, and what was typed stays where it wasn’t saved', async () => {
  await setMeta('cph', '12/345/6789');
  host.fault = (path) => (path === '/api/gov' ? 'lost' : undefined);
  const { unmount } = render(<BcmsLogin />);
  await screen.findByText("No signal — can't check what's saved just now.");
  unmount();
  host.fault = () => undefined;
  render(<BcmsLogin />);
  await screen.findByText("This phone isn't linked to a farm yet.");
  await type('CTS Web Services user ID', ' ');
  await type('Password', ' ');
  await press('Save');
  await told().toBe('Three things needed');
  await type('CTS Web Services user ID', '123-456-789');
  await press('Save');
  await expect.poll(() => asked.at(-1)).toMatchObject({ title: "Didn't save", message: 'This phone has no farm' });
  expect(screen.getByLabelText<HTMLInputElement>('Password').value).toBe(' ');

  await createFarmBackup('Hill Farm');
  await press('Save');
  await screen.findByText('Saved · 123-456-789 · 12/345/6789');
  expect(screen.getByLabelText<HTMLInputElement>('Password').value).toBe('');
  answers.push('Remove');
  await press('Remove it');
  await screen.findByText('CTS Web Services user ID');
});
