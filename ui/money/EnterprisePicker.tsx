import { StyleSheet, View } from 'react-native';
import { listEnterprises } from '@/lib/store/money/enterprises';
import { ChipRow } from '@/ui/kit/ChipRow';
import { useRecords } from '@/ui/useRecords';

type Props = {
  /** An enterprise's name; empty for the whole farm. */
  value?: string | null;
  onChange: (enterprise: string) => void;
};

/** Asks which part of the farm money belongs to. On a farm without enterprises there is nothing to ask. */
export function EnterprisePicker({ value, onChange }: Props) {
  const { data: enterprises = [] } = useRecords(listEnterprises);
  if (!enterprises.length) return null;
  return (
    <View style={styles.block}>
      <ChipRow
        label="Which part of the farm?"
        options={[...enterprises.map(({ name }) => ({ key: name, label: name })), { key: '', label: 'Whole farm' }]}
        value={value ?? null}
        onPress={onChange}
      />
    </View>
  );
}

const styles = StyleSheet.create({ block: { marginBottom: 14 } });
