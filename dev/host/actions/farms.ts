import type { BusinessSnapshot } from '@/lib/store/money/business';
import type { Synced } from '@/lib/store/schema';
import { BUSINESS_KEYS } from '@/lib/store/settings';
import { farmOf, known } from '../asker';
import { newCode, type Actions, type Host } from '../host';
import { writeRecords } from '../records';
import { keepSetting } from './settings';

function putOn(host: Host, farm: string, phone: number) {
  host.db.prepare('INSERT OR IGNORE INTO members VALUES (?, ?)').run(farm, phone);
  host.db.prepare('INSERT OR REPLACE INTO last_farms VALUES (?, ?)').run(phone, farm);
}

/** A made-up farm's settings, and as one block those of its business. */
function keepSettings(host: Host, farm: string, rows: readonly { key: string; value: string }[]) {
  const fields: Record<string, string> = {};
  for (const { key, value } of rows)
    if ((BUSINESS_KEYS as string[]).includes(key)) fields[key] = value;
    else keepSetting(host, farm, key, value);
  const business: BusinessSnapshot = { fields, updatedAt: new Date().toISOString() };
  host.db.prepare('UPDATE farms SET business = ? WHERE code = ?').run(JSON.stringify(business), farm);
}

export const farms: Actions<'create' | 'join' | 'testHerd' | 'closeFarm' | 'workerCode'> = {
  create: (host, { name, refCode }, from) => {
    const phone = known(from.phone);
    const joinCode = newCode();
    host.db
      .prepare('INSERT INTO farms (code, name, refCode, referredBy) VALUES (?, ?, ?, ?)')
      .run(joinCode, name, newCode(), refCode ?? null);
    putOn(host, joinCode, phone);
    if (host.testHerd && /test farm$/i.test(name))
      for (const [table, rows] of Object.entries(host.testHerd()))
        if (table === 'meta') keepSettings(host, joinCode, rows as { key: string; value: string }[]);
        else writeRecords(host.db, joinCode, table as Synced, rows);
    return { joinCode };
  },
  join: (host, _, from) => {
    putOn(host, from.farm, known(from.phone));
    return {};
  },
  testHerd: (host) => ({ on: !!host.testHerd }),
  closeFarm: (host, _, { farm }) => {
    const kept = host.db.prepare(`SELECT m.name FROM sqlite_master m JOIN pragma_table_info(m.name) c ON c.name = 'farm'
      WHERE m.type = 'table'`);
    for (const { name } of kept.all() as { name: string }[])
      host.db.prepare(`DELETE FROM ${name} WHERE farm = ?`).run(farm);
    host.db.prepare('DELETE FROM farms WHERE code = ?').run(farm);
    return {};
  },
  workerCode: (host, _, { farm }) => {
    host.db.prepare('UPDATE farms SET workerCode = COALESCE(workerCode, ?) WHERE code = ?').run(newCode(8), farm);
    return { workerCode: farmOf(host, farm).workerCode! };
  },
};
