import { act, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DateField } from './DateField';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 5, 9, 23, 30), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const onChange = vi.fn();
const box = () => screen.getByRole('button', { name: /^Born: / });
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const wheels = () => screen.getAllByRole('spinbutton').map((wheel) => wheel.getAttribute('aria-valuetext'));
const key = (wheel: string, name: string) =>
  fireEvent.keyDown(screen.getByRole('spinbutton', { name: wheel }), { key: name });

function Born({ start, ...rest }: { start: string; uk?: boolean; past?: boolean }) {
  const [value, setValue] = useState(start);
  const change = (day: string) => {
    onChange(day);
    setValue(day);
  };
  return <DateField label="Born" {...rest} value={value} onChange={change} />;
}

test.each([
  { value: '2024-03-05', shown: 'Tue 5 Mar 2024', done: '2024-03-05' },
  { value: '5/3/2024', uk: true, shown: 'Tue 5 Mar 2024', done: '05/03/2024' },
  { value: '2009-12-31', shown: 'Thu 31 Dec 2009', done: '2009-12-31' }, // before the years on the wheel
  { value: '', shown: 'Pick a date', done: '2025-06-09' },
  { value: '2024-3-5', shown: 'Pick a date', done: '2025-06-09' },
  { value: '2025-02-30', shown: 'Pick a date', done: '2025-06-09' },
  { value: '2024-03-05', uk: true, shown: 'Pick a date', done: '09/06/2025' },
])('"$value" shows as $shown and comes back as $done', ({ value, uk, shown, done }) => {
  render(<Born start={value} uk={uk} />);
  expect(box().textContent).toContain(shown);
  fireEvent.click(box());
  expect(wheels()[2]).toBe(done.match(/\d{4}/)![0]);
  press('Done');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(done);
});

test('a short month caps the day only while it is shown', () => {
  render(<Born start="2024-01-31" />);
  fireEvent.click(box());
  key('Month', 'ArrowUp');
  expect(wheels()).toEqual(['29', 'February', '2024']);
  key('Year', 'ArrowUp');
  expect(wheels()).toEqual(['28', 'February', '2025']);
  key('Month', 'ArrowUp');
  expect(wheels()).toEqual(['31', 'March', '2025']);
  key('Month', 'ArrowDown');
  press('Done');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('2025-02-28');
});

test('closing without a day changes nothing, and the wheels start again from the value', () => {
  render(<Born start="2024-01-31" />);
  fireEvent.click(box());
  key('Day', 'Home');
  press('Close');
  expect(onChange).not.toHaveBeenCalled();
  fireEvent.click(box());
  expect(wheels()).toEqual(['31', 'January', '2024']);
  press('Today');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('2025-06-09');
});

test('what has happened takes no day that is still to come', () => {
  render(<Born past start="2025-06-09" />);
  fireEvent.click(box());
  key('Year', 'ArrowUp');
  expect(wheels()).toEqual(['9', 'June', '2025']);
  key('Day', 'ArrowUp');
  press('Still to come');
  expect(onChange).not.toHaveBeenCalled();
  key('Month', 'ArrowDown');
  press('Done');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('2025-05-10');
});

test('“Done” takes the day that the wheels stand at, also where a busy phone has yet to draw it', () => {
  render(<Born start="2024-03-05" />);
  fireEvent.click(box());
  const wheel = screen.getByRole('spinbutton', { name: 'Day' }).firstElementChild!;
  act(() => {
    fireEvent.scroll(wheel, { target: { scrollTop: 6 * 44 } });
    press('Done');
  });
  expect(onChange).toHaveBeenCalledExactlyOnceWith('2024-03-07');
});
