import { expect, test } from 'vitest';
import { dayPaid } from './whenPaid';

const bill = { paidOn: '2026-10-19', billedOn: '2026-09-30', dueDate: '2026-11-30', createdAt: '2026-12-01' };
const invoice = { paidOn: '2026-10-19', sentAt: '2026-09-30', createdAt: '2026-12-01' };

test.each([
  ['the day of payment', bill, '2026-10-19'],
  ['the day on it', { ...bill, paidOn: null }, '2026-09-30'],
  ['the day it was due', { ...bill, paidOn: '', billedOn: null }, '2026-11-30'],
  ['the day it was put in', { ...bill, paidOn: null, billedOn: null, dueDate: 'end of month' }, '2026-12-01'],
  ['the day of payment', invoice, '2026-10-19'],
  ['the day it was sent', { ...invoice, paidOn: null }, '2026-09-30'],
])('a paper counts as paid on %s', (_, paper, day) => expect(dayPaid(paper)).toBe(day));
