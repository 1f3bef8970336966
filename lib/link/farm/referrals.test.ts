import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { phone } from '@/lib/device/notify.node';
import { mayHaveGone } from '@/lib/link/failures';
import { registerPush } from '@/lib/link/phone/push';
import { meta, setMeta } from '@/lib/store/meta';
import { createFarmBackup } from './farm';
import {
  askWhoToldYou,
  cachedReferrals,
  claimReferral,
  getPendingReferral,
  getReferrals,
  referralMomentOnce,
  setPendingReferral,
} from './referrals';

freshFarm();
const host = freshHost();

test('a referral code waits for the backup, and the farmer is asked for a referral once', async () => {
  await createFarmBackup('Hill Farm');
  const { code } = (await getReferrals())!;
  await setMeta('farmCode', ''); // now as another farm's phone
  expect([await referralMomentOnce('invoice-paid'), await getReferrals()]).toEqual([false, null]);
  expect(await claimReferral(code).catch(mayHaveGone)).toBe(false);
  await setPendingReferral(` ${code.toLowerCase()} `);
  expect(await getPendingReferral()).toBe(code);
  await createFarmBackup('Vale Farm');
  expect([await getPendingReferral(), (await getReferrals())?.referredBy]).toEqual([null, { name: 'Hill Farm' }]);
  const moments = await Promise.all([referralMomentOnce('invoice-paid'), referralMomentOnce('other')]);
  expect(moments.sort()).toEqual([false, true]);
});

test('who told the farmer is recorded on a yes, and a failure says where to do it later', async () => {
  await createFarmBackup('Hill Farm');
  const { code } = (await getReferrals())!;
  await setMeta('farmCode', '');
  await createFarmBackup('Vale Farm');
  answers.push('No', 'Yes', 'Yes');
  await askWhoToldYou({ code });
  expect((await getReferrals())?.canClaim).toBe(true);
  await askWhoToldYou({ code: 'NOBODY', name: 'Sam' });
  await askWhoToldYou({ code, name: 'Hill Farm' });
  expect((await cachedReferrals())?.canClaim).toBe(false);
  expect(asked.map(({ title }) => title)).toEqual([
    'Did someone you know tell you about Tavrel?',
    'Did Sam tell you about Tavrel?',
    "Couldn't add that just now",
    'Did Hill Farm tell you about Tavrel?',
    'Done',
  ]);
});

test("the phone's address for notices goes up once, and only where the farmer allows notices", async () => {
  let sent = 0;
  host.fault = (_, action) => (action === 'pushToken' && ++sent === 1 ? 'error' : undefined);
  phone.allowed = false;
  await registerPush();
  phone.allowed = true;
  expect(sent).toBe(0);
  await registerPush();
  expect(await meta('pushTokenSent')).toBe('');
  await registerPush();
  await registerPush();
  expect([sent, await meta('pushTokenSent')]).toEqual([2, 'push-token']);
});
