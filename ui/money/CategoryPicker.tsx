import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { IN, OUT } from '@/lib/money/categories';
import { ChipRow } from '@/ui/kit/ChipRow';
import { Settling } from '@/ui/kit/Settling';

const KINDS = { out: { list: OUT, asks: 'What was it for?' }, in: { list: IN, asks: 'What came in?' } } as const;

type Kind = keyof typeof KINDS;
type Key<Of extends Kind> = (typeof KINDS)[Of]['list'][number]['key'];

type Props<Of extends Kind> = {
  /** A cost, or income. */
  kind: Of;
  value?: string | null;
  onChange: (category: Key<Of>) => void;
  label?: string;
};

const MORE = 'more';

/** Asks what money is booked under: the common categories first, then all. */
export function CategoryPicker<Of extends Kind>({ kind, value, onChange, label = KINDS[kind].asks }: Props<Of>) {
  const [all, showAll] = useState(false);
  const list: readonly { key: Key<Of>; label: string; common?: true }[] = KINDS[kind].list;
  const common = list.filter((category) => category.common);
  if (!all && value && !common.some(({ key }) => key === value)) showAll(true); // and so it stays

  return (
    <Settling moved={all} style={styles.block}>
      <ChipRow
        label={label}
        options={all ? list : [...common, { key: MORE, label: 'More…', dashed: true }]}
        value={value ?? null}
        onPress={(key) => (key === MORE ? showAll(true) : onChange(key as Key<Of>))}
      />
    </Settling>
  );
}

const styles = StyleSheet.create({ block: { marginBottom: 14 } });
