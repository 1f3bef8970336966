import { test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, shown, shownExactly } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

test('the assistant’s look leads to its fields and jobs, bears in mind what isn’t wanted, and stays without signal', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/map');
  await press(page, /^Made-up look: /);
  const topping = page.getByRole('button', { name: /^Have .+ topped/ });
  await topping.click();
  await picture(page, 'look');
  await press(page, 'Send the job');
  await shown(page, 'Which fields?');
  await goBack(page);

  const first = (await page
    .getByText(/^Move .+ to /)
    .first()
    .textContent())!;
  await page.getByRole('button', { name: 'Not that' }).first().click();
  await shown(page, /^Noted: not that one/);
  await shownExactly(page, first);
  await picture(page, 'look-noted');
  await press(page, 'Look again');
  await page.getByText(first, { exact: true }).waitFor({ state: 'detached' });

  await cutSignal(page);
  await press(page, 'Look again');
  await press(page, 'Look again'); // it has given up by then
  await topping.waitFor();
});
