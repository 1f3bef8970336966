import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { BreedPicker } from './BreedPicker';

function Asked() {
  const [breed, setBreed] = useState('');
  return (
    <>
      <BreedPicker species="cattle" value={breed} onChange={setBreed} />
      <output>{breed}</output>
    </>
  );
}

test('the box keeps what is typed, also where a part of it is a breed already', () => {
  render(<Asked />);
  fireEvent.click(screen.getByRole('button', { name: 'More breeds…' }));
  fireEvent.click(screen.getByRole('button', { name: 'Other' }));
  const box = screen.getByLabelText<HTMLInputElement>('Which breed?');
  for (const key of 'Hereford blend') fireEvent.change(box, { target: { value: box.value + key } });
  expect([box.value, screen.getByRole('status').textContent]).toEqual(['Hereford blend', 'Hereford blend']);
  fireEvent.click(screen.getByRole('button', { name: 'Limousin' }));
  expect(screen.queryByLabelText('Which breed?')).toBeNull();
});
