import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Steps, Summary, type WizardStep } from './Steps';
import { Body } from './text';

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const body = <Body>…</Body>;
const STEPS: WizardStep[] = [
  { key: 'tag', title: 'Which cow?', body, ready: false, missing: 'Put her tag in first.' },
  { key: 'day', title: 'Which day?', body, ready: false },
  { key: 'check', title: 'All correct?', body },
];
const answered = STEPS.map((step) => ({ ...step, ready: true }));

test('a step that isn’t ready says what is missing and stays', () => {
  const { rerender } = render(<Steps steps={STEPS} onSave={vi.fn()} />);
  press('Next');
  expect(screen.getByRole('alert').textContent).toBe('Put her tag in first.');
  expect(screen.getByText('Which cow?')).toBeTruthy();
  rerender(<Steps steps={[answered[0]!, ...STEPS.slice(1)]} onSave={vi.fn()} />);
  press('Next');
  expect(screen.getByText('Step 2 of 3')).toBeTruthy();
  expect(screen.queryByRole('alert')).toBeNull();
  press('Next');
  expect(screen.getByRole('alert').textContent).toBe('Fill this in first.');
  press('Back');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.queryByText('Back')).toBeNull();
});

test('the last step saves once, however often it is pressed, and again once that failed', async () => {
  let end = () => {};
  const onSave = vi.fn(() => new Promise<void>((resolve) => (end = resolve)));
  render(<Steps steps={answered} startAt={7} onSave={onSave} />);
  press('Save — done');
  press('Save — done');
  press('Back');
  press('Next');
  press('Save — done');
  expect(onSave).toHaveBeenCalledTimes(1);
  end();
  await vi.waitFor(() => {
    press('Save — done');
    expect(onSave).toHaveBeenCalledTimes(2);
  });
});

test('while the screen saves, the button says so and does nothing', () => {
  const onSave = vi.fn();
  render(<Steps steps={[answered[2]!]} saving saveTitle="Save the calf" onSave={onSave} />);
  press('Saving…');
  expect(onSave).not.toHaveBeenCalled();
});

test('a step that places the button itself has just that one', () => {
  const own: WizardStep = { key: 'own', title: 'Pick', ownNext: true, body: (next) => <>{next}</> };
  render(<Steps steps={[own, answered[2]!]} onSave={vi.fn()} />);
  press('Next');
  expect(screen.getByText('All correct?')).toBeTruthy();
});

test('a summary leaves out what has no value, but not a nought', () => {
  const { container } = render(
    <Summary
      rows={[
        ['Sire', null],
        ['Note', ''],
        ['Dead', 0],
        ['Breed', 'Angus'],
      ]}
    />,
  );
  expect(container.textContent).toBe('Dead0BreedAngus');
});
