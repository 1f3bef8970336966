import type { PullPayload } from '@/lib/link/sync/farmRecords';
import type { AnyRow } from '@/lib/link/sync/merge';
import { settleBusiness } from '@/lib/store/money/business';
import { birthsOf } from '../agent';
import { farmOf } from '../asker';
import type { Actions } from '../host';
import { repliesTo } from '../jobPages';
import { ledgersOf } from '../ledger/booking';
import { forget, pull, push } from '../records';

export const farmRecords: Actions<'forget' | 'push' | 'pull'> = {
  forget: (host, { items }, { farm }) => {
    forget(host.db, farm, items);
    return {};
  },
  push: (host, { data, business, taken }, from) => {
    if (business?.updatedAt) {
      const held = farmOf(host, from.farm).business;
      const next = held ? settleBusiness(business, JSON.parse(held)) : business;
      host.db.prepare('UPDATE farms SET business = ? WHERE code = ?').run(JSON.stringify(next), from.farm);
    }
    return push(host.db, from.farm, String(from.phone), data as unknown as Record<string, AnyRow[]>, taken);
  },
  pull: (host, { all }, from) => {
    const { data, number } = pull(host.db, from.farm, String(from.phone), all || host.givesAll);
    const { business } = farmOf(host, from.farm);
    const known = business && { business: JSON.parse(business) };
    const ctsBirths = birthsOf(host, from.farm);
    const jobReplies = repliesTo(host, from.farm);
    const ledger = ledgersOf(host, from.farm);
    return { data: { ...data, ...known, ctsBirths, jobReplies, ledger } as PullPayload, number };
  },
};
