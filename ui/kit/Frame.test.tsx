import { render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { takeOut } from '@/ui/trySave';
import { Screen } from './Screen';
import { Text } from './text';

const takesTaps = () => {
  let at: Element | null = screen.getByText('Cow 12');
  while (at && getComputedStyle(at).pointerEvents !== 'none') at = at.parentElement;
  return !at;
};

test('the second tap of a double one does nothing on the screen that the first led to', async () => {
  render(
    <Screen>
      <Text>Cow 12</Text>
    </Screen>,
  );
  expect(takesTaps()).toBe(false);
  await waitFor(() => expect(takesTaps()).toBe(true));
});

test('nor does it after something was taken out of a list, counted anew once that is saved', async () => {
  render(
    <Screen>
      <Text>Cow 12</Text>
    </Screen>,
  );
  await waitFor(() => expect(takesTaps()).toBe(true));
  let saved = () => {};
  void takeOut(() => new Promise<void>((resolve) => (saved = resolve)));
  await waitFor(() => expect(takesTaps()).toBe(false));
  await waitFor(() => expect(takesTaps()).toBe(true));
  saved();
  await waitFor(() => expect(takesTaps()).toBe(false));
  await waitFor(() => expect(takesTaps()).toBe(true));
});
