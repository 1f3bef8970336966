import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { write } from '@/lib/store/db';
import { recordTreatment } from '@/lib/store/health/treatments';
import Home from '@/routes/(tabs)/index';
import NeedsYou from '@/routes/attention';

freshFarm();

const CLEAR = /^Nothing needs you today/;
const FAULT = 'Couldn’t read all your records. Close Tavrel and open it again.';

test.each([
  ['Home', Home],
  ['Needs you', NeedsYou],
])('%s says when records can’t be read, in place of the all-clear and under the rows', async (_, Screen) => {
  const first = render(<Screen />);
  await screen.findByText(CLEAR);
  expect(!!screen.queryByText('Saved')).toBe(Screen === Home);
  first.unmount();

  await write((db) => db.run('DROP TABLE bills'));
  const second = render(<Screen />);
  await screen.findByText(FAULT);
  expect(screen.queryByText(CLEAR)).toBeNull();
  expect(screen.queryByText('Saved')).toBeNull();
  second.unmount();

  const treatedAt = todayIso();
  const dose = { product: 'Covexin', batch: 'B1', treatedAt, redoseOn: treatedAt, withdrawalDays: 0 };
  await recordTreatment({ ...dose, animals: [{ id: 'a', tag: 'UK1' }] });
  render(<Screen />);
  await screen.findByText(/Covexin due again today/);
  expect(screen.queryByText(FAULT)).toBeTruthy();
});
