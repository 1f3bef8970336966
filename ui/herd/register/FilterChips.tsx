import { UNGROUPED, type RegisterFilters } from '@/lib/herd/register/register';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { KINDS } from '@/lib/store/herd/kinds';
import { ChipRow } from '@/ui/kit/ChipRow';
import { named } from '@/ui/kit/named';

type Props = {
  groups: readonly string[];
  breeds: readonly string[];
  /** How many have no kind yet, where that can be filtered by. */
  unmarked?: number;
  filters: RegisterFilters;
  onFilter: (filters: RegisterFilters) => void;
};

/** Filters animals by group, kind and breed. */
export function FilterChips({ groups, breeds, unmarked, filters, onFilter }: Props) {
  /** A second press on the chosen chip clears it. */
  const choose =
    <Key extends keyof RegisterFilters>(key: Key) =>
    (value: NonNullable<RegisterFilters[Key]>) =>
      onFilter({ ...filters, [key]: filters[key] === value ? null : value });
  return (
    <>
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
    </>
  );
}
