import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { opened } from '@/lib/device/links.node';
import { phone, waiting } from '@/lib/device/notify.node';
import { addBill } from '@/lib/store/money/bills';
import { RemindersCard } from './RemindersCard';

freshFarm();

test('refused, the card leads to the phone’s settings and stays; allowed, a test comes, the reminders too, and it goes', async () => {
  await addBill({ payee: 'Vet', dueDate: addDays(todayIso(), 10) });
  Object.assign(phone, { allowed: false, answer: false, asked: 0 });
  const { container } = render(<RemindersCard />);
  const button = await screen.findByRole('button', { name: 'Turn reminders on' });
  fireEvent.click(button);
  await expect.poll(() => opened).toEqual(['app-settings:']);

  phone.answer = true;
  fireEvent.click(button);
  fireEvent.click(button);
  await expect.poll(() => container.textContent).toBe('');
  expect(phone.asked).toBe(2);
  expect(waiting.map(({ title }) => title).sort()).toEqual(['Bill due', 'Reminders are on', 'Reminders are on']);
});
