import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { BigButton } from './BigButton';

const press = () => fireEvent.click(screen.getByRole('button', { name: 'Save' }));

test('does nothing more until the work of its press is done', async () => {
  let finish = () => {};
  const save = vi.fn(() => new Promise<void>((done) => (finish = done)));
  const { rerender } = render(<BigButton title="Save" onPress={save} />);
  press();
  rerender(<BigButton title="Save" onPress={() => save()} />);
  press();
  expect(save).toHaveBeenCalledTimes(1);
  finish();
  await Promise.resolve();
  await Promise.resolve();
  press();
  expect(save).toHaveBeenCalledTimes(2);
});

test('takes every quick tap whose work is done at once', () => {
  const add = vi.fn();
  render(<BigButton title="Save" onPress={add} />);
  press();
  press();
  expect(add).toHaveBeenCalledTimes(2);
});

test.each([{ disabled: true }, { off: true }, { off: true, disabled: false }])('does nothing while %o', (props) => {
  const save = vi.fn();
  render(<BigButton title="Save" {...props} onPress={save} />);
  press();
  expect(save).not.toHaveBeenCalled();
});
