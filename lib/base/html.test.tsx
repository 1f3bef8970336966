import { expect, test } from 'vitest';
import { html } from './html';

test('what the farmer typed prints as typed, and can’t become part of the page', () => {
  const typed = `"Bovi & Sons" <b onclick='x'>1 < 2</b>`;
  const lines = [typed, 0, null].map((value) => html`<p title="${value}">${value}</p>`);
  document.body.innerHTML = html`${lines}`.markup;
  expect([...document.querySelectorAll('p')].map((line) => [line.title, line.textContent])).toEqual([
    [typed, typed],
    ['0', '0'],
    ['', ''],
  ]);
  expect(document.querySelector('b')).toBeNull();
});
