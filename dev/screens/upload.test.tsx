import { cleanup, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { readText, writeText } from '@/lib/device/files.node';
import { pending } from '@/lib/device/pendingPhoto.node';
import { photos } from '@/lib/device/photos.node';
import { picks } from '@/lib/device/pickFile.node';
import { Refused } from '@/lib/link/failures';
import type { ReadPaper } from '@/lib/link/papers/readPaper';
import { pendingPhoto } from '@/lib/money/papers/pendingPhoto';
import Upload from '@/routes/new/upload';
import { press, router } from './setup';

freshFarm();
const host = freshHost();

const snap = async (shown = 'a paper') => {
  photos.push({ base64: btoa(shown), address: 'blob:photo' });
  await press('Take a photo');
};
const ledTo = async () => {
  await expect.poll(() => router.replace.mock.calls).toHaveLength(1);
  return router.replace.mock.calls[0]![0];
};
const photo = expect.stringMatching(/paper-\d+\.jpg$/);

test.each([
  [{ kind: 'receipt', receipt: { total: 5 } }, '/new/receipt', { photo, prefill: '{"total":5}' }],
  [{ kind: 'bill', bill: { amount: 5 } }, '/new/bill', { photo, prefill: '{"amount":5}', statement: '' }],
  [{ kind: 'statement' }, '/new/bill', { photo, prefill: '{}', statement: '1' }],
  [{ kind: 'money_in', moneyIn: { gross: 5 } }, '/new/money-in', { prefill: '{"gross":5}' }],
])('a paper read as %o opens its form', async (read, pathname, params) => {
  host.answers['/api/receipt-scan'] = read;
  render(<Upload />);
  await snap();
  expect(await ledTo()).toEqual({ pathname, params });
});

test('a PDF that can’t be read is typed in, and none of it is said to be kept', async () => {
  host.answers['/api/receipt-scan'] = new Refused(500, { error: 'That page is blank.' });
  await writeText('file:///bill.pdf', 'a bill');
  picks.push({ name: 'bill.pdf', address: 'file:///bill.pdf' });
  answers.push('Bill');
  render(<Upload />);
  await press('Choose a PDF');
  expect(await ledTo()).toEqual({ pathname: '/new/bill' });
  expect(asked.pop()?.message).toBe('That page is blank. Fill it in yourself.');
});

test('a refused camera and a photo of something else leave the other ways open', async () => {
  host.answers['/api/receipt-scan'] = { kind: 'other' };
  render(<Upload />);
  photos.push('refused');
  await press('Take a photo');
  await expect.poll(() => asked.pop()?.message).toMatch(/^The camera is switched off for Tavrel/);
  await snap();
  await expect.poll(() => asked.pop()?.title).toBe("That doesn't look like money");
  await screen.findByRole('button', { name: 'Choose a PDF' });
  expect(router.replace).not.toHaveBeenCalled();
});

test('whoever left while a photo was read isn’t fetched to its form', async () => {
  host.answers['/api/receipt-scan'] = (body) => ({ kind: atob((body as ReadPaper['ask']).imageBase64) });
  const { unmount } = render(<Upload />);
  await snap('receipt');
  unmount();
  render(<Upload />);
  await snap('bill');
  expect(await ledTo()).toMatchObject({ pathname: '/new/bill' });
});

test('a photo that was taken while the phone had closed the app waits until a form has it', async () => {
  const offered = () => screen.findByText(/^Your phone closed Tavrel/);
  const gone = () => expect.poll(() => screen.queryByText(/^Your phone closed Tavrel/)).toBeNull();
  pending.push(btoa('a photo'));
  const { unmount } = render(<Upload />);
  await offered();
  unmount();
  render(<Upload />); // the phone hands it over only once
  await offered();
  host.answers['/api/receipt-scan'] = { kind: 'other' };
  await press('Use this photo');
  await expect.poll(() => asked.pop()?.title).toBe("That doesn't look like money");
  await offered();

  // Its form keeps no photo, and nothing was read: the farmer may need to look at it again.
  host.answers['/api/receipt-scan'] = new Refused(500, {});
  answers.push('Money in');
  await press('Use this photo');
  expect(await ledTo()).toEqual({ pathname: '/new/money-in' });
  router.replace.mockClear();
  cleanup();
  render(<Upload />);
  await offered();

  host.answers['/api/receipt-scan'] = { kind: 'bill', bill: { amount: 5 } };
  await press('Use this photo');
  const { params } = (await ledTo()) as { params: { photo: string } };
  expect(await readText(params.photo)).toBe('a photo');
  cleanup();
  render(<Upload />);
  await gone();

  for (const other of ['a cow', 'her calf']) {
    cleanup();
    pending.push(btoa(other));
    render(<Upload />);
    await offered();
  }
  for (const other of ['a cow', 'her calf']) {
    await expect.poll(async () => readText((await pendingPhoto())!).catch(String)).toBe(other);
    answers.push('Delete');
    await press('Delete it');
  }
  await gone();
});
