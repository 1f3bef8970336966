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

/** The same for lists that are asked for one group after the other, each gone through once and not changed after. */
export function inGroups<Item, Key>(keyOf: (item: Item) => Key) {
  const known = new WeakMap<readonly Item[], Map<Key, Item[]>>();
  return (key: Key, items: readonly Item[]): readonly Item[] => {
    const groups = known.get(items) ?? groupBy(items, keyOf);
    known.set(items, groups);
    return groups.get(key) ?? [];
  };
}
