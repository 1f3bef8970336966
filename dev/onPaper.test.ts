import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { saveFarmSettings } from '@/lib/account/settings/saveSettings';
import { buildCostings } from '@/lib/dairy/costings';
import { costingsHtml } from '@/lib/dairy/costingsHtml';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { invoiceHtml } from '@/lib/money/invoice/invoicePage';
import { letterhead } from '@/lib/money/invoice/letterhead';
import { buildRecord } from '@/lib/records/pages';
import { getBusinessDetails } from '@/lib/store/money/business';
import { getVatScheme } from '@/lib/store/money/vatAndYearEnd';

freshFarm();
freshHost();

async function papers() {
  const head = letterhead(await getBusinessDetails(), await getVatScheme());
  return {
    invoice: invoiceHtml({ ...head, number: 'INV-0001', items: [], goods: 0, vat: 0, total: 0 }),
    register: await buildRecord('register'),
    costings: costingsHtml(await buildCostings('2026-01-01', '2026-12-31')),
  };
}

test('what is saved here stands on the farm’s papers, whichever of its phones makes them', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  const printed = {
    invoice: {
      tradingName: "O'Hara & Sons",
      holdingAddress: 'Dale End',
      businessEmail: 'office@dale.example',
      businessPhone: '01632 960123',
      vatNumber: 'GB999999973',
      bankAccountName: 'J O Hara',
      bankSortCode: '00-11-22',
      bankAccountNumber: '12345678',
      payTerms: 'By the end of the month',
      businessLogo: 'data:image/png;base64,TG9nbw',
      businessBanner: 'data:image/png;base64,QmFubmVy',
    },
    register: { farmName: 'Dale Farm', holdingAddress: 'Dale End', cph: '12/345/6789' },
    costings: { tradingName: "O'Hara & Sons" },
  };
  await saveFarmSettings({ ...printed.register, ...printed.invoice });
  await syncNow();

  const escaped = (text: string) => text.replace('&', '&amp;').replace("'", '&#39;');
  const check = async () => {
    const made = await papers();
    for (const [paper, texts] of Object.entries(printed))
      for (const text of Object.values(texts)) expect(made[paper as keyof typeof made]).toContain(escaped(text));
  };
  await check();
  await onPhone('partner', async () => {
    await syncNow();
    await check();
  });
});
