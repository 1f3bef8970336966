import { expect, test, vi } from 'vitest';
import { readBody, writeBody } from './slices';

/** The bytes in parts that cut through letters and rows alike. */
const arriving = (text: string, size: number) => {
  const bytes = new TextEncoder().encode(text);
  let at = 0;
  return new ReadableStream<Uint8Array>({
    pull: (out) => (at < bytes.length ? out.enqueue(bytes.slice(at, (at += size))) : out.close()),
  });
};

const rows = (count: number, note: string) =>
  Array.from({ length: count }, (_, i) => ({ id: `${i}`, note: note.repeat(20) }));

test.each(
  Object.entries({
    'a farm': {
      ok: true,
      data: { none: [], animals: rows(1500, 'Weighed — 400 kg'), few: rows(3, ''), events: rows(1500, 'é') },
      number: 7,
    },
    'texts that look like rows': { data: { jobs: rows(2000, '[{"a":1},{"b":2},{') } },
    'rows that lie deeper and less deep': {
      data: { ledger: { sent: rows(2000, 'long word') }, animals: rows(2000, 'long word') },
      bills: rows(2000, 'long word'),
    },
    'one long text': { csv: 'tag,dob\n'.repeat(100_000) },
    'no object': null,
  }),
)('%s is read in slices as it would be in one', async (_, answer) => {
  const text = JSON.stringify(answer);
  let parts = 0;
  expect(await readBody(arriving(text, 60_001), () => parts++)).toEqual(answer);
  expect(parts).toBe(Math.ceil(new TextEncoder().encode(text).length / 60_001));
});

test('a member by the name of what every object has is nobody else’s', async () => {
  const text = `{"data":{"animals":${JSON.stringify(rows(3000, 'long word'))}},"__proto__":{"paid":1},"toString":{"paid":1}}`;
  const answer = await readBody<{ data: { animals: unknown[] } }>(arriving(text, 60_001), () => {});
  expect(answer?.data.animals).toHaveLength(3000);
  expect([({} as { paid?: number }).paid, 'paid' in Object.prototype.toString]).toEqual([undefined, false]);
});

test('no long answer is read at once', async () => {
  const text = JSON.stringify({ data: { animals: rows(3000, 'long word'), events: rows(3000, 'long word') } });
  const parse = vi.spyOn(JSON, 'parse');
  await readBody(arriving(text, 60_001), () => {});
  const longest = Math.max(...parse.mock.calls.map(([slice]) => slice.length));
  parse.mockRestore();
  expect(longest).toBeLessThan(text.length / 3);
});

test('what was cut off, or is no JSON, is no answer', async () => {
  const text = JSON.stringify({ data: { animals: rows(3000, 'long word') } });
  expect(await readBody(arriving(text.slice(0, -9), 60_001), () => {})).toBeUndefined();
  expect(await readBody(arriving('<h1>Welcome to our Wi-Fi</h1>', 9), () => {})).toBeUndefined();
  expect(await readBody(null, () => {})).toBeUndefined();
});

test("a farm's rows are written as one list a table", async () => {
  const texts = (count: number) => new Map(rows(count, 'long word').map((row) => [row.id, JSON.stringify(row)]));
  const data = new Map([
    ['animals', texts(2500)],
    ['events', texts(0)],
    ['bills', texts(1)],
  ]);
  const { body, size } = await writeBody({ action: 'push', data });
  const whole = { action: 'push', data: { animals: rows(2500, 'long word'), events: [], bills: rows(1, 'long word') } };
  expect([JSON.parse(String(body)), size]).toEqual([whole, String(body).length]);
});

test('other long lists are written as they would be in one', async () => {
  const all = {
    question: 'Moo “é”',
    farm: {
      animals: rows(2500, 'long word'),
      none: [],
      left: undefined,
      nobody: null,
      land: { fields: [[1, [2]], {}] },
    },
    at: new Date(0),
    images: [],
  };
  const { body, size } = await writeBody(all);
  expect([String(body) === JSON.stringify(all), size]).toEqual([true, String(body).length]);
});
