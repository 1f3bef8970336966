import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { fillFarm } from '@/dev/farm';
import { freshFarm } from '@/dev/freshFarm';
import { answerLocally } from '@/lib/assistant/local/answerLocally';
import { todayIso } from '@/lib/base/days';
import Livestock from '@/routes/(tabs)/livestock';
import NeedsYou from '@/routes/attention';
import Ledger from '@/routes/ledger';
import { params } from './setup';

freshFarm();
// Months differ in length: on some days the 30 months are up within a week, and the screen says “on Thursday”.
vi.setSystemTime('2026-12-17T12:00Z');

test.each<[question: string, figure: RegExp, Screen: () => ReactNode, address: object, shows: string]>([
  ['How many sheep?', /^(\d+) sheep on/, Livestock, {}, '# sheep'],
  ['How many finishers have I got?', /^(\d+) finishers on/, Livestock, { group: 'Finishers' }, '— # of '],
  ['How many cattle are in withdrawal?', /^(\d+) animals still/, NeedsYou, {}, '# cattle in withdrawal'],
  ['Any milk in withdrawal?', /^(\d+) animals still/, NeedsYou, {}, '# cows — milk out of the tank'],
  ['Do I owe BCMS anything?', /^(\d+) things still/, NeedsYou, {}, '# to tell BCMS'],
  ['Any deadlines?', /30 months, first on \d{4}-\d\d-0?(\d+)/, NeedsYou, {}, '30 months on # '],
  ['Any bills due?', /^(\d+) bills due/, Ledger, { kind: 'bills', show: 'due' }, 'To pay · #'],
  ['Any bills due?', /Oldest is (.+?) for £/, Ledger, { kind: 'bills', show: 'due' }, 'oldest first#'],
])(
  'on a made-up farm “%s” is answered with the figure that the screens have',
  async (question, figure, Screen, address, shows) => {
    await fillFarm({ today: todayIso() });
    const [, told] = figure.exec((await answerLocally(question))!.text)!;
    Object.assign(params, address);
    const { container } = render(<Screen />);
    await expect.poll(() => container.textContent.replace(/\s/g, ' ')).toContain(shows.replace('#', told!));
  },
);
