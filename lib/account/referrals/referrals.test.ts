import { expect, test } from 'vitest';
import { cardsHtml } from './cards';
import { coins, earnings, payoutRules, share, wayToAffiliate } from './words';

test('sums, shares and the way to the next tier', () => {
  const sums = [[-150], [0], [1234, 'EUR'], [-5, 'EUR'], [123_456]] as const;
  expect(sums.map(([amount, currency]) => coins(amount, currency))).toEqual([
    '−£1.50',
    '£0.00',
    '12.34 EUR',
    '−0.05 EUR',
    '£1,234.56',
  ]);
  expect([0.1, 0.125, 0.1234, 0.15, 0.29].map(share)).toEqual(['10%', '12.5%', '12.3%', '15%', '29%']);
  const ways = [
    [2, 3],
    [5, 3],
    [0, 3],
    [0, 0],
  ] as const;
  expect(ways.map(([paying, affiliateAfter]) => wayToAffiliate({ paying, affiliateAfter }))).toEqual([
    { full: 2 / 3, words: "2 of 3 paying farms. One more and you're an Affiliate on 15%." },
    { full: 1, words: "5 of 3 paying farms. 0 more and you're an Affiliate on 15%." },
    { full: 0, words: "0 of 3 paying farms. 3 more and you're an Affiliate on 15%." },
    { full: 1, words: "0 of 0 paying farms. 0 more and you're an Affiliate on 15%." },
  ]);
});

test('the first currency is the main one, and what the service host leaves out has its usual value', () => {
  expect(earnings({ totals: [] })).toMatchObject({ ready: '£0.00', payable: false, others: [] });
  const euros = { currency: 'EUR', earned: 2000, paid: 766, owed: 1234, payable: false };
  expect(
    earnings({
      totals: [
        { ...euros, ready: 1000, payable: true },
        { ...euros, currency: undefined },
      ],
    }),
  ).toEqual({
    sums: [
      ['Earned', '20.00 EUR'],
      ['Paid to you', '7.66 EUR'],
      ['Owed to you', '12.34 EUR'],
    ],
    ready: '10.00 EUR',
    payable: true,
    others: ['Plus £12.34 owed from purchases in GBP.'],
  });
  expect(payoutRules({})).toMatch(/ £20\.00 or more .* £5\.00\. Money is ready 30 days /);
});

test('the sheet has eight cards, and whatever stands on them is text', () => {
  const status = { link: 'https://tavrel.example/r/AB12CD', code: '<b>AB</b>' };
  const page = cardsHtml(status, ' Hill & <i>Sons</i> "Top" ');
  expect(page.match(/From Hill &amp; &lt;i&gt;Sons&lt;\/i&gt; &quot;Top&quot;<\/div>/g)).toHaveLength(8);
  expect(page.match(/Code &lt;b&gt;AB&lt;\/b&gt;/g)).toHaveLength(8);
  expect(cardsHtml(status, ' ')).not.toContain('From ');
});
