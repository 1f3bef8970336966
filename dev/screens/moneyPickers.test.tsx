import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { IN, OUT } from '@/lib/money/categories';
import { addEnterprise } from '@/lib/store/money/enterprises';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';

freshFarm();

const chips = () => screen.getAllByRole('button').map((chip) => chip.textContent);
const on = () => screen.queryAllByRole('button', { pressed: true }).map((chip) => chip.textContent);
const tap = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

function Asked({ kind, first }: { kind: 'in' | 'out'; first?: string }) {
  const [category, setCategory] = useState(first);
  return <CategoryPicker kind={kind} value={category} onChange={setCategory} />;
}

test('the common categories come first, and all of them once one of the others is asked for', () => {
  render(<Asked kind="out" first="feed" />);
  expect([chips().length, chips().at(-1), on()]).toEqual([9, 'More…', ['Feed']]);
  tap('More…');
  expect(chips()).toEqual(OUT.map(({ label }) => label));
  tap('Rent');
  tap('Feed');
  expect([chips().length, on()]).toEqual([OUT.length, ['Feed']]);
});

test.each([
  ['out', 'rent', OUT, ['Rent']],
  ['in', 'invoiced', IN, []],
] as const)('money %s filed under %s shows every category', (kind, category, list, chosen) => {
  render(<Asked kind={kind} first={category} />);
  expect([chips(), on()]).toEqual([list.map(({ label }) => label), chosen]);
});

test('parts of the farm are asked for where there are any', async () => {
  function Part() {
    const [part, setPart] = useState<string>();
    return <EnterprisePicker value={part} onChange={setPart} />;
  }
  const { container } = render(<Part />);
  expect(container.textContent).toBe('');
  await addEnterprise('Beef');
  await screen.findByText('Which part of the farm?');
  expect([chips(), on()]).toEqual([['Beef', 'Whole farm'], []]);
  tap('Beef');
  expect(on()).toEqual(['Beef']);
  tap('Whole farm');
  expect(on()).toEqual(['Whole farm']);
});
