import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { junkFrom } from '@/dev/junk';
import { readChat } from '@/lib/assistant/chat';
import { setMeta } from '@/lib/store/meta';
import Tovo from '@/routes/tovo';

freshFarm();

test('a chat opens in whatever shape it was kept', async () => {
  const junk = junkFrom(1);
  const message = (role: string, i: number) => ({
    id: `${role}${i}`,
    role,
    text: junk(),
    draft: junk(),
    draftDone: junk(),
  });
  for (let round = 0; round < 40; round++) {
    const kept = [junk(), message('assistant', 1), junk(), message('user', 2), message('assistant', 3)];
    await setMeta('tovoChat', [...kept, { id: 'a4', role: 'assistant', text: `Round ${round}` }]);
    const { unmount } = render(<Tovo />);
    await screen.findByText(`Round ${round}`);
    expect((await readChat()).length).toBeGreaterThanOrEqual(4);
    unmount();
  }
});
