import type { Ask } from '@/lib/link/actions';
import type { LookItem } from '@/lib/land/look';
import { EVENT_LABEL } from '@/lib/store/land/fieldEvents';
import type { Actions } from '../host';
import { pick, todayOf } from '../play';

type Asked = Ask<'farmLook'>;

/** The assistant's look at the farm, put together from what the phone sent of it. */
export const farmLook: Actions<'farmLook'> = {
  farmLook: (host, asked) => {
    const today = todayOf(host);
    const refused = asked.notebook?.notes.map(({ note }) => note) ?? [];
    const items = [...moves(asked), ...topping(asked, today), ...buildings(asked), ...walks(asked, today)]
      .filter(({ title }) => !refused.some((note) => note.includes(title)))
      .slice(0, 5);
    const [first] = items;
    return {
      headline: first ? `Made-up look: ${first.title.toLowerCase()}` : 'Made-up look: a day off',
      items,
      caveats: ['This look is played by the local service host: nobody has seen your farm.'],
      madeAt: today + new Date().toISOString().slice(10),
    };
  },
};

/** Groups that another field is ready for. */
const moves = ({ land }: Asked) =>
  land.stock
    .flatMap(({ group, where, suggestedNext }): LookItem[] => {
      const next = land.fields.find(({ name }) => suggestedNext?.startsWith(`${name} (`));
      if (!next) return [];
      const action = { kind: 'move', group, field: next.name } as const;
      return [{ title: `Move ${group} to ${next.name}`, why: next.status ?? '', fields: [next.name, where], action }];
    })
    .slice(0, 2);

/** One grazed field that wasn't topped in two years. */
function topping({ land }: Asked, today: string): LookItem[] {
  const topped = new Set(land.records.filter(({ what }) => what === EVENT_LABEL.topped).map(({ field }) => field));
  const field = pick(
    today,
    land.fields.filter(({ name, use }) => use === 'Grazing' && !topped.has(name)),
  );
  if (!field) return [];
  const action = { kind: 'job', field: field.name, task: 'topping' } as const;
  const why = 'Nothing in your records says that it was topped in the last two years.';
  return [{ title: `Have ${field.name} topped`, why, fields: [field.name], action }];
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
