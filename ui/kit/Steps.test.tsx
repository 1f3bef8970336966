import { fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { asked } from '@/lib/device/dialogBox.node';
import { Steps, type WizardStep } from './Steps';
import { Summary } from './Summary';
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
  expect(screen.queryByRole('alert')).toBeNull();
  press('Next');
  expect(screen.getByText('Step 2 of 3')).toBeTruthy();
  expect(screen.queryByRole('alert')).toBeNull();
  press('Next');
  expect(screen.getByRole('alert').textContent).toBe('Fill this in first.');
  press('Back');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.queryByText('Back')).toBeNull();
});

test('the Tab key leads on from the question that has come, though the button that was pressed is gone', () => {
  const steps = [answered[0]!, { ...answered[1]!, ownNext: true }];
  render(<Steps steps={steps} onSave={vi.fn()} />);
  screen.getByRole('button', { name: 'Next' }).focus();
  press('Next');
  expect(document.activeElement?.textContent).toBe('Step 2 of 2Which day?');
});

test('the last step saves once, stays when that failed, and then leads on', async () => {
  const confirm = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  let end = { resolve: (_: string) => {}, reject: () => {} };
  const onSave = vi.fn(() => new Promise<string>((resolve, reject) => (end = { resolve, reject })));
  const onSaved = vi.fn();
  render(<Steps steps={answered} startAt={7} confirm={confirm} onSave={onSave} onSaved={onSaved} />);
  const save = async () => {
    fireEvent.click(await screen.findByRole('button', { name: 'Save — done' }));
    fireEvent.click(await screen.findByRole('button', { name: 'Saving…' }));
    press('Back');
  };
  press('Save — done');
  await expect.poll(() => confirm.mock.settledResults[0]?.value).toBe(false);
  expect(onSave).not.toHaveBeenCalled();
  await save();
  end.reject();
  await save();
  end.resolve('calf');
  await expect.poll(() => onSaved.mock.calls).toEqual([['calf']]);
  expect(onSave).toHaveBeenCalledTimes(2);
  expect(screen.getByRole('button', { name: 'Saving…' })).toBeTruthy(); // until the screen has gone
  expect(asked.map(({ title }) => title)).toEqual(["Didn't save"]);
});

test('while the screen saves, the button says so and does nothing', () => {
  const onSave = vi.fn();
  render(<Steps steps={[answered[2]!]} saving saveTitle="Save the calf" onSave={onSave} />);
  press('Saving…');
  expect(onSave).not.toHaveBeenCalled();
});

test('a step that places the button itself has just that one', () => {
  const own: WizardStep = { key: 'own', title: 'Pick', body: (next) => <>{next}</> };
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

test('what is missing is said at the button, wherever the step has that', () => {
  const list = (next: ReactNode) => (
    <>
      {next}
      <Body>A long list</Body>
    </>
  );
  render(<Steps steps={[{ ...STEPS[0]!, body: list }]} onSave={vi.fn()} />);
  press('Save — done');
  expect(document.body.textContent).toContain('Put her tag in first.Save — doneA long list');
});
