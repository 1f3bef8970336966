import { StyleSheet, View } from 'react-native';
import {
  breedsOf,
  groupsFor,
  isFiltered,
  isUnmarked,
  NO_FILTERS,
  ORDERS,
  UNGROUPED,
  type RegisterFilters,
  type RegisterOrder,
} from '@/lib/herd/register';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { KINDS } from '@/lib/store/herd/kinds';
import { LinkLine } from '@/ui/kit/LinkLine';
import { named } from '@/ui/kit/named';
import { ChipRow } from '@/ui/kit/ChipRow';

type Props = {
  /** The animals that the search found, and those of them that the filters leave. */
  found: readonly AnimalRecord[];
  shown: readonly AnimalRecord[];
  sheepOnly: boolean;
  filters: RegisterFilters;
  order: RegisterOrder;
  onFilter: (filters: RegisterFilters) => void;
  onOrder: (order: RegisterOrder) => void;
};

export function FilterPanel({ found, shown, sheepOnly, filters, order, onFilter, onOrder }: Props) {
  const groups = sheepOnly ? FLOCK_GROUPS : groupsFor(shown);
  const unmarked = found.filter(isUnmarked).length;
  const breeds = breedsOf(found);
  /** A second press on the chosen chip clears it. */
  const choose =
    <Key extends keyof RegisterFilters>(key: Key) =>
    (value: NonNullable<RegisterFilters[Key]>) =>
      onFilter({ ...filters, [key]: filters[key] === value ? null : value });
  return (
    <View style={styles.panel}>
      <ChipRow
        scroll
        label="Group"
        options={[...groups, UNGROUPED].map(named)}
        value={filters.group}
        onPress={choose('group')}
      />
      {groups !== FLOCK_GROUPS && (
        <ChipRow
          label="Kind"
          options={[...KINDS, ...(unmarked ? [{ key: 'unmarked' as const, label: `Not said yet — ${unmarked}` }] : [])]}
          value={filters.kind}
          onPress={choose('kind')}
        />
      )}
      {breeds.length > 1 && (
        <ChipRow scroll label="Breed" options={breeds.map(named)} value={filters.breed} onPress={choose('breed')} />
      )}
      <ChipRow label="Order by" options={ORDERS} value={order} onPress={onOrder} />
      {isFiltered(filters) && <LinkLine title="Clear filters" onPress={() => onFilter(NO_FILTERS)} />}
    </View>
  );
}

const styles = StyleSheet.create({ panel: { gap: 14 } });
