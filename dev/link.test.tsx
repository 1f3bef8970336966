import { expect, test } from 'vitest';
import { redirectSystemPath } from '@/routes/+native-intent';

test.each([
  ['livestock?group=a&group=b', 'livestock?group=a'],
  ['field?id=a%20b&%69d=c&tab=x+y&id=#id=d', 'field?id=a%20b&tab=x+y#id=d'],
  ...['livestock', 'field?', 'field?id=&&tab&q=a%26b+c=d?e%ZZ&&#x&x', 'field#?id=a&id=b', ''].map((same) => [
    same,
    same,
  ]),
])('the link %s leads to %s', (link, to) => {
  expect(redirectSystemPath({ path: `tavrel://${link}` })).toBe(`tavrel://${to}`);
});
