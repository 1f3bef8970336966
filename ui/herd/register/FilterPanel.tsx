import { StyleSheet, View } from 'react-native';
import {
  breedsOf,
  groupsFor,
  isFiltered,
  isUnmarked,
  NO_FILTERS,
  ORDERS,
  type RegisterFilters,
  type RegisterOrder,
} from '@/lib/herd/register/register';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { ChipRow } from '@/ui/kit/ChipRow';
import { LinkLine } from '@/ui/kit/LinkLine';
import { FilterChips } from './FilterChips';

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
  const unmarked = found.filter(isUnmarked).length;
  return (
    <View style={styles.panel}>
      <FilterChips
        groups={sheepOnly ? FLOCK_GROUPS : groupsFor(shown)}
        breeds={breedsOf(found)}
        unmarked={unmarked}
        filters={filters}
        onFilter={onFilter}
      />
      <ChipRow label="Order by" options={ORDERS} value={order} onPress={onOrder} />
      {isFiltered(filters) && <LinkLine title="Clear filters" onPress={() => onFilter(NO_FILTERS)} />}
    </View>
  );
}

const styles = StyleSheet.create({ panel: { gap: 14 } });
