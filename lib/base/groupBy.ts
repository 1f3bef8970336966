/** The items by what `keyOf` says of each, in their order. Phones lack the language's own `Map.groupBy`. */
export function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** What follows from a list, worked out once however often it's asked for; the list may not change after. */
export function oncePer<Item, Result>(work: (items: readonly Item[]) => Result) {
  const known = new WeakMap<readonly Item[], { result: Result }>();
  return (items: readonly Item[]) => {
    const found = known.get(items) ?? { result: work(items) };
    known.set(items, found);
    return found.result;
  };
}

/** The same as `groupBy`, for lists that are asked for one group after the other. */
export function inGroups<Item, Key>(keyOf: (item: Item) => Key) {
  const groups = oncePer((items: readonly Item[]) => groupBy(items, keyOf));
  return (key: Key, items: readonly Item[]): readonly Item[] => groups(items).get(key) ?? [];
}
