import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

/** They are seen in other parts, or draw nothing of their own. */
const INSIDE = ['Chevron', 'Chip', 'Control', 'DateWheels', 'DaySheet', 'DialogFrame', 'Frame'];
const UNSEEN = ['HeaderTitle', 'Live', 'Settling'];

it('shows every part of the kit', () => {
  const sources = ['main.tsx', ...readdirSync('dev/gallery/parts').map((file) => `parts/${file}`)];
  const page = sources.map((file) => readFileSync(`dev/gallery/${file}`, 'utf8')).join();
  const parts = readdirSync('ui/kit').flatMap((file) => /^(\w+)\.tsx$/.exec(file)?.[1] ?? []);
  expect(parts.filter((part) => !page.includes(`'@/ui/kit/${part}'`)).sort()).toEqual([...INSIDE, ...UNSEEN].sort());
});
