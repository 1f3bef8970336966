import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { setPack } from '@/lib/base/regions';
import { setUnreadReplies } from '@/lib/link/support/unread';
import More from '@/routes/(tabs)/more';
import { HomeIcon } from '@/ui/tabBar';

test('More follows a change of region at once', () => {
  render(<More />);
  screen.getByText('Red Tractor records');
  act(() => setPack('GB-NIR'));
  screen.getByText('FQAS records');
  screen.getByText('DAERA herd number, use on a computer, refer a farm');
});

test('the Home tab counts unread replies', () => {
  render(<HomeIcon color="black" />);
  expect(screen.queryByLabelText(/unread/)).toBeNull();
  act(() => setUnreadReplies(1));
  screen.getByLabelText('1 unread');
  act(() => setUnreadReplies(0));
  expect(screen.queryByLabelText(/unread/)).toBeNull();
});
