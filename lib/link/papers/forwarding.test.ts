/*
 * Checks which forwarding notices reach the farmer, and what stands in for the parts that a reply
 * lacks. The test host's answer is set by hand, one notice a link, with the link's name as its id.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { mailStatus } from './forwarding';

freshFarm();
const host = freshHost();

test("only notices that lead to the mail provider's own page come through", async () => {
  expect(await mailStatus()).toEqual({ notices: [], duplicates: [], recent: null });
  await createFarmBackup('Hill Farm');
  // Each bad link fails in its own way: `plain` and `script` by protocol, `other` by a longer host
  // name, `hidden` because what precedes the @ is a user name, and `broken` because it doesn't
  // parse.
  const links = {
    good: 'https://mail-settings.google.com/mail/vf-1',
    plain: 'http://mail-settings.google.com/mail/vf-1',
    other: 'https://mail-settings.google.com.evil.example/mail/vf-1',
    hidden: 'https://mail-settings.google.com@evil.example/',
    script: 'javascript:alert(1)//mail-settings.google.com',
    broken: 'https://',
  };
  host.answers['/api/inbound'] = {
    notices: Object.entries(links).map(([id, link]) => ({ id, link, account: 'farm@example.com' })),
  };
  // The answer holds notices alone, so duplicates come back empty and `recent` null, even though
  // it was asked for.
  const { notices, duplicates, recent } = await mailStatus({ done: 'x', recent: true });
  expect([notices.map(({ id }) => id), duplicates, recent]).toEqual([['good'], [], null]);
});
