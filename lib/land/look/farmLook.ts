import { isObject } from '@/lib/base/json';
import { isTime } from '@/lib/land/lookUps/lookUp';

/** The assistant's daily look at the farm. */
export type FarmLook = { headline: string; items: LookItem[]; caveats: string[]; madeAt: string };

/** Something worth doing today. `fields` are the names of the fields and buildings that it is about. */
export type LookItem = { title: string; why: string; fields: string[]; action?: LookAction };

/** What the farmer can do about it at once: the field or building and the stock group by their names, the task by its key. */
type LookAction = { kind: (typeof KINDS)[number]; field?: string; group?: string; task?: string };
const KINDS = ['move', 'job', 'field'] as const;

type Unread<Known> = { [Key in keyof Known]?: unknown };

/** Reads a look as it came or was kept. What is no item is left out of it; null where the rest is no look. */
export function readLook(value: Unread<FarmLook> | null): FarmLook | null {
  const { headline, items, caveats, madeAt } = value ?? {};
  if (!Array.isArray(items) || !isTime(madeAt)) return null;
  const good = items.flatMap(readItem);
  if (items.length && !good.length) return null;
  return { headline: textOr(headline), items: good, caveats: textsOf(caveats), madeAt };
}

function readItem(value: unknown): LookItem[] {
  const { title, why, fields, action } = (isObject(value) ? value : {}) as Unread<LookItem>;
  if (!textOr(title)) return [];
  return [{ title: textOr(title), why: textOr(why), fields: textsOf(fields), ...readAction(action) }];
}

function readAction(value: unknown): Pick<LookItem, 'action'> {
  const { kind, field, group, task } = (isObject(value) ? value : {}) as Unread<LookAction>;
  const known = KINDS.find((one) => one === kind);
  if (!known) return {};
  return { action: { kind: known, field: textOr(field), group: textOr(group), task: textOr(task) } };
}

const textOr = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const textsOf = (value: unknown) => (Array.isArray(value) ? value : []).map(textOr).filter(Boolean);
