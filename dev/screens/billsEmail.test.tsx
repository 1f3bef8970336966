import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { connectImap, lastLinks, lookForBills, type MailboxLink } from '@/lib/money/mail/mailbox';
import BillsEmail from '@/routes/bills-email';
import { press } from './setup';

freshFarm();
const host = freshHost();

test('signal that goes while bills by email are turned on leaves the farm its address', async () => {
  render(<BillsEmail />);
  await screen.findByRole('button', { name: 'Turn on bills by email' });
  host.fault = (path) => (path === '/api/receipt-scan' ? 'lost' : undefined);
  await press('Turn on bills by email');
  await screen.findByText('Ask your suppliers');
  await expect.poll(() => asked.pop()?.title).toBe('No signal');
  expect(screen.queryByText('Turn on bills by email')).toBeNull();
});

test('a mailbox that must be connected again doesn’t pass for looked at', async () => {
  await createFarmBackup('Hill Farm');
  await connectImap('me@btinternet.com', 'secret');
  await lookForBills(() => {});
  const [provider, account] = ['gmail', 'farm@gmail.com'];
  host.answers['/api/receipt-scan'] = (_, usual) => {
    const reply = usual() as { links?: MailboxLink[] };
    return reply.links ? { ...reply, links: [...reply.links, { provider, account, status: 'reconnect' }] } : reply;
  };
  render(<BillsEmail />);
  await press('Look for bills now');
  await expect
    .poll(() => asked.pop())
    .toMatchObject({
      title: 'No new bills found',
      message: 'Not looked at: farm@gmail.com. Connect again first.',
    });
});

test('while the service host is silent, bills by email show that they wait', async () => {
  await createFarmBackup('Hill Farm');
  lastLinks.set(null);
  const links = holdAnswer(host, '/api/receipt-scan');
  render(<BillsEmail />);
  await screen.findByLabelText('Loading');
  links.answer();
  await screen.findByText(/^Sign in once/);
  expect(screen.queryByLabelText('Loading')).toBeNull();
});

test('a mailbox that is left takes the mails that weren’t filed along', async () => {
  await createFarmBackup('Hill Farm');
  await connectImap('me@btinternet.com', 'secret');
  await lookForBills(() => {});
  render(<BillsEmail />);
  await press(/^Looked at, not filed \(3\)/);
  answers.push('Disconnect');
  await press('Disconnect');
  await screen.findByText(/^Sign in once/);
  await expect.poll(() => screen.queryByText(/^Hide/)).toBeNull();
});
