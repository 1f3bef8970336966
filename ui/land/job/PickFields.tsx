import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { fieldsLine } from '@/lib/land/jobs/jobTexts';
import { NoRows } from '@/ui/kit/NoRows';
import { Body } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { FarmMap } from '../FarmMap';
import type { EditedJob } from './useJob';

/** The farm's fields on a map, to tap those that the job is on. */
export function PickFields({ all, fields, toggle, records }: EditedJob & { records: Records<unknown> }) {
  const { height } = useWindowDimensions();
  if (!all.length) return <NoRows records={records}>Add your fields on the farm map first.</NoRows>;
  return (
    <View style={styles.block}>
      <View style={[styles.map, { height: Math.max(220, height * 0.45) }]}>
        <FarmMap fields={all} selected={fields.map(({ id }) => id)} onFieldPress={toggle} showMe={false} />
      </View>
      <View aria-live="polite">
        {fields.length ? <Body style={styles.picked}>{fieldsLine(fields)}</Body> : <Body>Nothing picked yet.</Body>}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: 12 },
  map: { borderRadius: radius.card, overflow: 'hidden' },
  picked: { fontWeight: '700', color: colors.ink },
});
