import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { draw } from '@/lib/device/drawnDialogs';
import { Dialogs } from './Dialogs';

test('the second of two quick taps answers nothing', async () => {
  HTMLDialogElement.prototype.showModal = function () {
    this.open = true;
  };
  render(<Dialogs />);
  const buttons = [
    { label: 'Keep it', style: 'cancel' },
    { label: 'Delete', style: 'destructive' },
  ] as const;
  let pressed = '';
  void draw({ title: 'Delete it?', message: '', buttons }).then((answer) => (pressed = answer.pressed));
  const tap = async () => fireEvent.click(await screen.findByText('Delete'));
  await tap();
  expect(await screen.findByText('Delete it?')).toBeTruthy();
  await expect.poll(() => tap().then(() => pressed)).toBe('Delete');
});
