import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { SignaturePad, type Stroke } from './SignaturePad';

test('a stroke is kept, a tap isn’t, and one press clears all', () => {
  const onDrawing = vi.fn();
  let signed: Stroke[] = [];
  function Form() {
    const [value, setValue] = useState<Stroke[]>([]);
    signed = value;
    return <SignaturePad value={value} onChange={setValue} onDrawing={onDrawing} />;
  }
  render(<Form />);
  const hint = () => screen.queryByText('Sign here with your finger');
  const pad = hint()!.parentElement!.parentElement!;

  fireEvent.mouseDown(pad, { clientX: 10.25, clientY: 20 });
  expect(hint()).toBeNull();
  fireEvent.mouseUp(pad);
  expect(hint()).not.toBeNull();
  expect(onDrawing.mock.calls).toEqual([[true], [false]]);

  fireEvent.mouseDown(pad, { clientX: 10.25, clientY: 20 });
  fireEvent.mouseMove(pad, { clientX: 30, clientY: 40, buttons: 1 });
  fireEvent.mouseUp(pad);
  expect(signed).toEqual([
    [
      { x: 10.25, y: 20 },
      { x: 30, y: 40 },
    ],
  ]);

  fireEvent.click(screen.getByRole('button', { name: 'Clear and sign again' }));
  expect(signed).toEqual([]);
});
