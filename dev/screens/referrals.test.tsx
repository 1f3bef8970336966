import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { clipboard } from '@/lib/device/clipboard.node';
import { asked } from '@/lib/device/dialogBox.node';
import { getFarmCode } from '@/lib/link/call';
import { closeAccount, createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { getReferrals } from '@/lib/link/farm/referrals';
import { write } from '@/lib/store/db';
import { removeMeta } from '@/lib/store/meta';
import Referrals from '@/routes/referrals';
import { params, press, router, type } from './setup';

freshFarm();
const host = freshHost();

/** Another farm's code; this phone then has no farm. */
async function otherFarm() {
  await createFarmBackup('Vale Farm');
  const { code } = (await getReferrals())!;
  await write(async (db) => {
    for (const key of ['farmCode', 'referrals'] as const) await removeMeta(key, db);
  });
  return code;
}

test('a link’s code is kept until the farm is backed up, and goes in with that', async () => {
  const code = await otherFarm();
  params.code = ` ${code.toLowerCase()} `;
  render(<Referrals />);
  await screen.findByText(`We've kept the code ${code} — it goes in when you back up.`);
  host.fault = (_, action) => (action === 'create' ? 'error' : undefined);
  await press('Back up and get my link');
  await expect.poll(() => asked.pop()?.title).toBe("Couldn't back up just now");
  expect(await getFarmCode()).toBeNull();

  host.fault = () => undefined;
  await press('Back up and get my link');
  await screen.findByText('You came to Tavrel through Vale Farm.');
  await screen.findByText("You're a");
  await screen.findByText("0 of 3 paying farms. 3 more and you're an Affiliate on 15%.");
  await press('Copy link');
  const link = `https://tavrel.example/r/${(await getReferrals())!.code}`;
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'Copied', message: link });
  expect([clipboard.text, asked]).toEqual([link, []]); // and nobody claimed the code once more
});

test('a link’s code is claimed once, also where the answer got lost', async () => {
  params.code = await otherFarm();
  await createFarmBackup('Hill Farm');
  let claims = 0;
  host.fault = (_, action) => (action === 'refClaim' && ++claims ? 'reply lost' : undefined);
  render(<Referrals />);
  await expect.poll(() => asked.pop()?.title).toBe('Done');
  await screen.findByText('You came to Tavrel through Vale Farm.');
  expect([claims, asked]).toEqual([1, []]);
});

test('a farm’s own code isn’t claimed, and of a typed one the farmer is told what is true', async () => {
  const code = await otherFarm();
  await createFarmBackup('Hill Farm');
  params.code = (await getReferrals())!.code;
  render(<Referrals />);
  await screen.findByLabelText('Their code');
  await type('Their code', 'nobody');
  await press('Add their code');
  await expect
    .poll(() => asked.shift())
    .toMatchObject({ title: "That code didn't work", message: expect.stringMatching(/know that code/) });

  await type('Their code', code.toLowerCase());
  host.fault = (_, action) => (action === 'refClaim' ? 'lost' : undefined);
  await press('Add their code');
  await expect.poll(() => asked.pop()?.title).toBe("Couldn't add that just now");
  host.fault = (_, action) => (action === 'refClaim' ? 'reply lost' : action === 'referrals' ? 'lost' : undefined);
  await press('Add their code');
  await expect.poll(() => asked.pop()?.title).toBe('No answer came');
  host.fault = () => undefined;
  await press('Add their code');
  await expect.poll(() => asked.pop()?.title).toBe('Done');
  await screen.findByText('You came to Tavrel through Vale Farm.');
});

test('a farm that was closed on another phone gets a link again with its next backup', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const { code } = (await getReferrals())!;
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await closeAccount();
  });
  render(<Referrals />);
  await press('Back up and get my link');
  await screen.findByText('Show them this');
  expect(screen.queryByText(code)).toBeNull();
});

test('without signal the last figures are shown as such, and what is ready can be asked for', async () => {
  await createFarmBackup('Hill Farm');
  const status = (await getReferrals())!;
  const totals = [{ earned: 5000, paid: 0, owed: 5000, ready: 2500, payable: true }];
  host.answers.referrals = {
    ...status,
    tier: 'official',
    totals,
    farms: [{ joinedAt: '2026-03-05T10:00:00Z', paying: true, earned: 5000 }],
  };
  const first = render(<Referrals />);
  await screen.findByText('Official affiliate');
  await screen.findByText("You're an");
  await screen.findByText('Joined 5 Mar 2026');
  expect(screen.queryByText(/paying farms/)).toBeNull();
  await press('Ask about my payout');
  expect(router.push.mock.calls).toEqual([
    [
      {
        pathname: '/support',
        params: { prefill: "I've got £25.00 ready from referrals. Where do you need my bank details?" },
      },
    ],
  ]);
  first.unmount();

  host.fault = () => 'lost';
  render(<Referrals />);
  await screen.findByText('No signal — these are the figures from last time.');
  await screen.findByText('£25.00');
  await write((db) => removeMeta('referrals', db));
  await screen.findByText('No signal. Your link will show here once there is.');
});
