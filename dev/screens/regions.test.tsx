import { render, screen } from '@testing-library/react';
import type { ComponentType } from 'react';
import { afterEach, expect, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { REGIONS, setPack } from '@/lib/base/regions';
import { recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import Home from '@/routes/(tabs)/index';
import Livestock from '@/routes/(tabs)/livestock';
import AppointAgent from '@/routes/appoint-agent';
import Audit from '@/routes/audit';
import FieldImport from '@/routes/field-import';
import ImportHerd from '@/routes/import-herd';
import FarmMap from '@/routes/map';
import Death from '@/routes/new/death';
import LivestockChange from '@/routes/new/livestock';
import TbTest from '@/routes/new/tb-test';
import Register from '@/routes/register';
import ToFile from '@/routes/to-file';
import YourData from '@/routes/your-data';
import { params, press, router } from './setup';

freshFarm();
afterEach(() => setPack('GB-ENG'));

test.each<[name: string, Screen: ComponentType, shows: string | RegExp, opens?: string]>([
  ['what is to file', ToFile, '2 to file'],
  ['the death wizard', Death, 'Type the last few numbers.', 'Type the tag number'],
  ['the question what happened', LivestockChange, 'Registration clock starts'],
  ['the list of births to register', Livestock, /^Births to tell NIFAIS/],
  ['the inspector’s checks', Audit, '1 with the birth still to register'],
  ['the TB test', TbTest, /Your vet and DAERA/, 'Inconclusive'],
  ['the holding register', Register, 'Told NIFAIS'],
  ['the way in for a herd', ImportHerd, /^Get your herd list from NIFAIS/],
  ['the farm’s data', YourData, 'Bills by email'],
  ['the form for BCMS', AppointAgent, /^Your cattle are registered with NIFAIS/],
])('in Northern Ireland %s speaks of no BCMS and no passport', async (_, Screen, shows, opens) => {
  setPack('GB-NIR');
  await keepAnimals({ passportAppliedAt: '2020-03-01' }, { passportAppliedAt: '2020-03-01' });
  await recordDeath({ animalId: '0', date: todayIso() });
  await recordMovement({ animalId: '1', direction: 'off', place: 'Hawes', date: todayIso() });
  await born('UK9', { dob: todayIso() });
  params.focus = 'passports';
  await setFilingManagedByUs(true); // from when the phone was set to England
  render(<Screen />);
  if (opens) await press(opens);
  await screen.findAllByText(shows);
  expect(document.body.textContent).not.toMatch(/BCMS|CTS|passport|APHA/i);
});

test.each(REGIONS.map(({ key }) => key))(
  'in %s stock that is on the farm comes in from a list, whoever files for it',
  async (region) => {
    setPack(region);
    for (const agent of [false, true]) {
      await setFilingManagedByUs(agent);
      for (const list of [undefined, 'beef']) {
        if (list) params.herd = list;
        else delete params.herd;
        const { unmount } = render(<Livestock />);
        await press('Import your herd');
        unmount();
      }
    }
    delete params.herd;
    await keepAnimals({});
    render(<Livestock />);
    await press('Import your herd');
    expect(router.push.mock.calls).toEqual(Array(5).fill(['/import-herd']));
  },
);

test.each<[name: string, Screen: ComponentType, shows: RegExp]>([
  ['Home', Home, /bring them in from your fields file$/],
  ['the farm map', FarmMap, /^Bring your fields in from your fields file/],
  ['the import', FieldImport, /^Sign in to Rural Payments and Services/],
])('%s sends no Scottish farm to the RPA for its fields', async (_, Screen, shows) => {
  setPack('GB-SCT');
  render(<Screen />);
  await screen.findByText(shows);
  expect(document.body.textContent).not.toMatch(/RPA/);
});
