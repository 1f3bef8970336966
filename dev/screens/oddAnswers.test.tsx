import { render, screen } from '@testing-library/react';
import type { ComponentType } from 'react';
import { expect, test } from 'vitest';
import { farmAtHmrc } from '@/dev/atHmrc';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { connectImap } from '@/lib/money/mail/mailbox';
import BillsEmail from '@/routes/bills-email';
import Desk from '@/routes/desk';
import LedgerMatch from '@/routes/ledger-match';
import Ledgers from '@/routes/ledgers';
import Referrals from '@/routes/referrals';
import Vat from '@/routes/vat';
import YearEnd from '@/routes/year-end';
import { params } from './setup';

freshFarm();
const host = freshHost();

const ODD = ['words', [null, 7], { text: 'an object' }];

test.each<[string, ComponentType, string, string[], RegExp]>([
  ['Refer a farm', Referrals, 'referrals', ['link', 'totals', 'farms', 'rate'], /^Show them this$/],
  ['the mailboxes', BillsEmail, '/api/receipt-scan', ['links', 'ready', 'passed'], / — me@btinternet\.com$/],
  ['forwarded mail', BillsEmail, '/api/inbound', ['notices', 'recent'], /^Gmail is waiting/],
  ['the ledgers', Ledgers, '/api/xero', ['org', 'tenants'], /^Linked to/],
  ['the ledger’s accounts', LedgerMatch, '/api/xero', ['accounts', 'categories', 'map'], /^Feed/],
  ['VAT', Vat, '/api/hmrc', ['vrn', 'obligations'], /^VAT number/],
  ['the computers', Desk, '/api/desk', ['sessions', 'emails'], /^None yet/],
  ['a year’s accounts', YearEnd, '/api/yearend', ['answers', 'pack', 'notes'], /^The few things only you know/],
])(
  '%s: the screen stands whatever is answered, and shows the next right answer',
  async (_, Screen, at, members, words) => {
    const answers: Record<string, unknown> = host.answers;
    await farmAtHmrc();
    await farmAtLedger('xero');
    await connectImap('me@btinternet.com', 'secret');
    Object.assign(params, { provider: 'xero' });
    for (const member of members)
      for (const odd of ODD) {
        let isAsked = false;
        answers[at] = (_: object, usual: () => object) => {
          isAsked = true;
          return { ...usual(), [member]: odd };
        };
        const { container, unmount } = render(<Screen />);
        await expect.poll(() => isAsked).toBe(true);
        await new Promise((drawn) => setTimeout(drawn, 50));
        await expect.poll(() => container.textContent).not.toBe(''); // as one that fell over
        unmount();
      }
    delete answers[at];
    render(<Screen />);
    expect((await screen.findAllByText(words)).length).toBeGreaterThan(0);
  },
);
