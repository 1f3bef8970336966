import { fireEvent, render, screen, waitForElementToBeRemoved } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { answers } from '@/lib/device/dialogBox.node';
import { newInvoice, type InvoiceSoFar } from '@/lib/money/invoice/invoiceForm';
import { save } from '@/lib/store/db';
import { addJobRate, listJobRates } from '@/lib/store/land/jobRates';
import { setMeta } from '@/lib/store/meta';
import { listCustomers, rememberCustomer } from '@/lib/store/money/customers';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { Steps } from '@/ui/kit/Steps';
import { invoiceSteps } from '@/ui/money/invoice/invoiceSteps';
import { useInvoice } from '@/ui/money/invoice/useInvoice';
import { next, press, type } from './setup';

freshFarm();

const seen = {} as { last: InvoiceSoFar };

function Wizard() {
  const invoice = useInvoice(newInvoice());
  return <Steps steps={invoiceSteps(invoice)} onSave={async () => (seen.last = invoice.soFar)} onSaved={() => {}} />;
}

async function invoiceFor(name: string) {
  render(<Wizard />);
  await type("Customer's name", name);
  await type("Customer's email", 'ned@b.example');
  await next();
}

const made = async () => {
  await press('Save — done');
  await expect.poll(() => seen.last).toBeTruthy();
  return seen.last;
};

test('business details are asked for, but not while the farm’s own are still to come', async () => {
  render(<Wizard />);
  await screen.findByText('Add your business details');
  await save((db) => setMeta('arrival', 'coming', db));
  await waitForElementToBeRemoved(() => screen.queryByText('Add your business details'));
});

test('a saved job charges what its button said, and comes first from then on', async () => {
  await addJobRate({ description: 'Carting', rate: 40, unit: 'hour', vatRate: 20 });
  await addJobRate({ description: 'Small bales', rate: 0.125, unit: 'bales', vatRate: null });
  await invoiceFor('Ned');
  await press('Pick a saved job');
  await press(/^Small bales/);
  await screen.findByText('£0.125 per bale');
  await type('How many bales?', '1,000');
  await press('Add — £125.00');
  expect(await screen.findByLabelText('£')).toMatchObject({ value: '125.00', readOnly: true });
  await expect.poll(async () => (await listJobRates())[0]?.description).toBe('Small bales');
  expect(await screen.findByLabelText('VAT %')).toMatchObject({ value: '', placeholder: '0' });

  await type('VAT %', '5');
  await next();
  expect(await made()).toMatchObject({ goods: 125, vat: 6.25, total: 131.25, items: [{ qty: 1000, rate: 0.125 }] });
});

test('a new job is typed and kept for next time, changed and binned', async () => {
  await invoiceFor('Ned');
  await screen.findByText('Save a job and rate');
  await press('Create a new job');
  await type('Item', 'Hedge cutting');
  await type('How many', '2,5');
  await type('Rate £', '40');
  expect(screen.queryByText('+ Save this job for next time')).toBeNull();
  await press('hour');
  await press('+ Save this job for next time');
  await screen.findByText("Saved — it's in your list now");
  expect(await listJobRates()).toMatchObject([{ description: 'Hedge cutting', rate: 40, unit: 'hour', vatRate: 20 }]);

  await press('Done');
  await press('Another line');
  await press('Pick a saved job');
  await press('Change');
  await press(/^Hedge cutting/);
  await type('Rate £', '45');
  await press('Save the change');
  await screen.findByText('£45.00 per hour · 20% VAT');
  answers.push('Bin it');
  await press('Bin');
  await press(/^Hedge cutting/);
  await expect.poll(listJobRates).toEqual([]);
  await press('Cancel');
  await next();
  expect(await made()).toMatchObject({ total: 120, books: { category: 'contracting', from: 'lines' } });
});

test.each([
  ['registered', 'VAT %', '20', 302.4],
  ['flat', 'Flat rate %', '4', 262.08],
  ['none', null, '', 252],
])('the first saved job of a farm whose VAT is “%s” charges what its form showed', async (scheme, box, pct, total) => {
  await setVatScheme(scheme);
  await rememberCustomer({ name: 'Ned', email: 'ned@b.example', vatRegistered: true });
  await invoiceFor('Ned');
  await press('Save a job and rate');
  await type('Job', 'Hedge cutting');
  await type('Rate £', '42');
  if (box) expect(await screen.findByLabelText(box)).toMatchObject({ value: pct });
  await press('Save it');
  await press(/^Hedge cutting/);
  await type('How many hours?', '6');
  await press('Add — £252.00');
  await next();
  expect(await made()).toMatchObject({ total });
});

test('on a flat-rate farm the addition waits for the customer, and no e-mail goes along to another', async () => {
  await setVatScheme('flat');
  await rememberCustomer({ name: 'Askerdale Estate', email: 'office@askerdale.example', vatRegistered: false });
  render(<Wizard />);
  await press(/^Pick someone/);
  await press(/^Askerdale Estate/);
  await screen.findByText('No 4% on this one.');
  await press('Change');
  answers.push('Forget it');
  await press('Bin');
  await expect.poll(listCustomers).toEqual([]);
  await press('Someone new instead ›');
  await type("Customer's name", 'Ned');
  expect(await screen.findByLabelText("Customer's email")).toMatchObject({ value: '' });
  await type("Customer's email", 'ned@b.example');
  await next();
  await screen.findByText('Say whether they are VAT registered.');
  await press('Yes');
  await next();
  await press('Create a new job');
  await type('Item', 'Mowing');
  await type('£', '500');
  expect(await screen.findByLabelText('Flat %')).toMatchObject({ value: '4' });
  fireEvent.click(await screen.findByRole('button', { name: 'Done' }));
  await next();
  expect(await made()).toMatchObject({ total: 520, customer: { email: 'ned@b.example', vatRegistered: true } });
});
