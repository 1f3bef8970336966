import { useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { isFiltered } from '@/lib/herd/register/register';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Body } from '@/ui/kit/text';
import { FilterPanel } from './FilterPanel';
import type { ChangeView, RegisterView } from './registerView';
import { TagSearch } from './TagSearch';

type Props = {
  view: RegisterView;
  change: ChangeView;
  picking: boolean;
  sheepOnly: boolean;
  /** The animals that the search found, how many of them are on the farm, and those that show. */
  found: readonly AnimalRecord[];
  here: number;
  shown: readonly AnimalRecord[];
};

/** Searches and filters the register's list, and picks all that it shows. */
export function RegisterControls({ view, change, picking, sheepOnly, found, here, shown }: Props) {
  const { filters, order, filtering, picked, report } = view;
  const onSearch = useCallback((text: string) => change(() => ({ text })), [change]);
  const all = picked.size === shown.length;
  return (
    <View style={styles.controls}>
      <TagSearch text={view.text} onSearch={onSearch} />
      <BigButton
        title={filterTitle(view, shown.length, here)}
        variant={isFiltered(filters) ? 'primary' : 'ghost'}
        aria-expanded={filtering}
        onPress={() => change((was) => ({ filtering: !was.filtering }))}
      />
      {picking && <Body>{picked.size} picked</Body>}
      {filtering && (
        <FilterPanel
          found={found}
          shown={shown}
          sheepOnly={sheepOnly}
          filters={filters}
          order={order}
          onFilter={(next) => change(() => ({ filters: next }))}
          onOrder={(next) => change(() => ({ order: next }))}
        />
      )}
      {picking && shown.length > 0 && (
        <LinkLine
          title={all ? 'Clear all' : `Select all ${shown.length} showing`}
          onPress={() => change(() => ({ picked: new Set(all ? [] : shown.map(({ id }) => id)) }))}
        />
      )}
      <Live>{!picking && report ? <Body>{report}</Body> : null}</Live>
    </View>
  );
}

function filterTitle({ filtering, filters }: RegisterView, shown: number, here: number) {
  if (filtering) return `Hide filters — ${shown} of ${here}`;
  return isFiltered(filters) ? `Filters on — ${shown} of ${here}` : `Filter & sort — ${here} on farm`;
}

const styles = StyleSheet.create({ controls: { gap: 12, marginBottom: 16 } });
