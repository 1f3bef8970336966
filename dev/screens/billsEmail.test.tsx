import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { connectImap, lookForBills } from '@/lib/money/mail/mailbox';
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
