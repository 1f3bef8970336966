import { dayAndYear } from '@/lib/base/when';
import type { LookItem } from '@/lib/land/look/look';
import type { Ask } from '@/lib/link/actions';
import { EVENT_LABEL } from '@/lib/store/land/fieldEvents';
import type { Actions } from '../host';
import { pick, todayOf } from '../play';

type Asked = Ask<'farmLook'>;

/** The assistant's look at the farm, put together from what the phone sent of it. */
export const farmLook: Actions<'farmLook'> = {
  farmLook: (host, asked) => {
    const today = todayOf(host);
    const refused = asked.notebook?.notes.map(({ note }) => note) ?? [];
    const items = [...moves(asked), ...topping(asked), ...buildings(asked), ...walks(asked, today)]
      .filter(({ title }) => !refused.some((note) => note.includes(title)))
      .slice(0, 5);
    const [first] = items;
    return {
      headline: first ? `Made-up look: ${first.title}` : 'Made-up look: a day off',
      items,
      caveats: ['This look is played by the local service host: nobody has seen your farm.'],
      madeAt: today + new Date().toISOString().slice(10),
    };
  },
};

/** Two groups on the move: each to the field that the phone suggests for it, else to the one that has rested longest. */
function moves({ land }: Asked): LookItem[] {
  const [longest] = [...land.fields].sort((a, b) => (b.restedDays ?? -1) - (a.restedDays ?? -1));
  return land.stock
    .flatMap(({ group, where, suggestedNext }): LookItem[] => {
      const next = land.fields.find(({ name }) => suggestedNext?.startsWith(`${name} (`)) ?? longest;
      if (!next?.restedDays || !land.fields.some(({ name }) => name === where)) return [];
      const action = { kind: 'move', group, field: next.name } as const;
      return [{ title: `Move ${group} to ${next.name}`, why: `${next.status}.`, fields: [next.name, where], action }];
    })
    .slice(0, 2);
}

/** The grazed field that was topped the longest ago, or never. */
function topping({ land }: Asked): LookItem[] {
  const toppedOn = (field: string) =>
    land.records.find((record) => record.field === field && record.what === EVENT_LABEL.topped)?.on ?? '';
  const [field] = land.fields
    .filter(({ use }) => use === 'Grazing')
    .map(({ name }) => ({ name, on: toppedOn(name) }))
    .sort((a, b) => a.on.localeCompare(b.on));
  if (!field) return [];
  const { name, on } = field;
  const why = on ? `It was last topped on ${dayAndYear(on)}.` : 'Nothing says that it was ever topped.';
  return [{ title: `Have ${name} topped`, why, fields: [name], action: { kind: 'job', field: name, task: 'topping' } }];
}

/** The fullest building. */
function buildings({ land }: Asked): LookItem[] {
  const [fullest] = [...land.buildings].sort((a, b) => (b.fullPct ?? 0) - (a.fullPct ?? 0));
  if (!fullest) return [];
  const { name, what, fullPct } = fullest;
  const action = { kind: 'field', field: name } as const;
  return [{ title: `Look at ${name}`, why: fullPct ? `${what}, ${fullPct}% full.` : what, fields: [name], action }];
}

/** Something to do on every farm. */
const walks = ({ land }: Asked, today: string): LookItem[] =>
  [0, 1, 2].flatMap((i) => {
    const field = pick(`${today} ${i}`, land.fields.slice(i * 5, i * 5 + 5));
    return field
      ? [{ title: `Walk ${field.name}`, why: 'A look over the hedge costs nothing.', fields: [field.name] }]
      : [];
  });
