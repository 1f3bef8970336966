import { expect, test } from 'vitest';
import { resolveDocumentStyle, schemeFor } from './documentStyle';

test.each([
  ['forest', 'forest'],
  [' navy ', 'navy'],
  ['#1f5f3a', 'forest'],
  ['#C1ff72', 'lime'],
  ['chartreuse', 'ink'],
  ['', 'ink'],
  [undefined, 'ink'],
])('the stored colour %s is the scheme %s', (stored, id) => {
  expect(schemeFor(stored).id).toBe(id);
});

test('a bright banner has dark text, and its tables keep the readable green', () => {
  expect(resolveDocumentStyle('plain', 'lime')).toMatchObject({
    template: 'plain',
    headerBg: '#C1FF72',
    headerText: '#14170F',
    accent: '#3F6212',
  });
  expect(resolveDocumentStyle(null, 'navy')).toMatchObject({
    template: 'band',
    headerBg: '#1E3A5F',
    headerText: '#FFFFFF',
  });
});
