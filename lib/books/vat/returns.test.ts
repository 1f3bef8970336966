import { expect, test } from 'vitest';
import { farmAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { syncNow } from '@/lib/link/sync/sync';
import { setBusinessDetails } from '@/lib/store/money/business';
import { askVat, type VatAtHmrc } from './returns';

freshFarm();
freshHost();

test('a farm that is signed in to HMRC but has no VAT number hears that, and isn’t asked about at HMRC', async () => {
  await farmAtHmrc();
  await setBusinessDetails({ vatNumber: '' });
  await syncNow();
  const told: Partial<VatAtHmrc> = {};
  await askVat((part) => Object.assign(told, part));
  expect(told).toEqual({ status: expect.objectContaining({ connected: true, vrn: '' }) });
});
