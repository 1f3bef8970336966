import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Host } from './host/host';

/** Where a screen needs more than its name to have something to show. A {word} stands for the id of one of RECORDS. */
const FULL: Record<string, string> = {
  'animal/[id]': 'animal/{animal}',
  building: 'building?id={building}',
  'calf-details': 'calf-details?id={animal}',
  fence: 'fence?field={field}',
  field: 'field?id={field}',
  'field-draw': 'field-draw?id={field}',
  'field-job': 'field-job?id={job}',
  'field-move': 'field-move?to={field}',
  'focus-list': 'focus-list?focus=passports',
  herd: 'herd?type=sheep',
  'income-tax-year': 'income-tax-year?taxYear=2025-26',
  ledger: 'ledger?kind=bills',
  'record-view': 'record-view?kind=purchase',
  'vat-return': 'vat-return?periodKey=18A1&start=2025-07-01&end=2025-09-30&due=2025-11-07',
};

const RECORDS: Record<string, string> = {
  animal: `tbl = 'animals'`,
  building: `tbl = 'fields' AND row LIKE '%"building"%'`,
  field: `tbl = 'fields' AND row NOT LIKE '%"building"%'`,
  job: `tbl = 'field_jobs'`,
};

/** Every screen by its address, and the route that this leads to: a sign-in's way back, for one, leads on. */
export const SCREENS = readdirSync('routes', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.tsx') && !/_layout|not-found/.test(file))
  .map((file) => {
    const route = file.replace('.tsx', '');
    const name = route.replace(/^\(tabs\)\/(index)?/, '');
    if (FULL[name]) return { address: FULL[name], route };
    const onward = /(?:return <Redirect href="|dismissTo\(')\/([^"']*)/.exec(
      readFileSync(join('routes', file), 'utf8'),
    );
    return { address: name, route: onward ? onward[1] || '(tabs)/index' : route };
  });

/** The address with the ids of records that the service host holds. */
export const withIds = ({ db }: Host, address: string) =>
  address.replace(/\{(\w+)\}/, (_, kind: string) => {
    const { id } = db.prepare(`SELECT id FROM records WHERE ${RECORDS[kind]}`).get() as { id: string };
    return id;
  });
