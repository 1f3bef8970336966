import { render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Screen } from './Screen';
import { Text } from './text';

test('the second tap of a double one does nothing on the screen that the first led to', async () => {
  render(
    <Screen>
      <Text>Cow 12</Text>
    </Screen>,
  );
  const takesTaps = () => {
    let at: Element | null = screen.getByText('Cow 12');
    while (at && getComputedStyle(at).pointerEvents !== 'none') at = at.parentElement;
    return !at;
  };
  expect(takesTaps()).toBe(false);
  await waitFor(() => expect(takesTaps()).toBe(true));
});
