import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { TagNo } from './TagNo';

test.each([
  ['uk 123456700001', ['UK 123456  ', '700001']],
  ['UK0 12345600042', ['UK0 123456  ', '00042']],
])('%s is split, the animal’s own number large', (tag, runs) => {
  const { container } = render(<TagNo tag={tag} />);
  const spans = [...container.querySelectorAll('span')];
  expect(spans.map((span) => span.textContent)).toEqual(runs);
  expect(spans.map((span) => span.style.fontSize)).toEqual(['11.5px', '17px']);
});

test.each([['Daisy'], [''], [null]])('%s, which is no tag, is shown whole', (tag) => {
  expect(render(<TagNo tag={tag} />).container.textContent).toBe(tag ?? '');
});
