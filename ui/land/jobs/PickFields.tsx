import { StyleSheet, View } from 'react-native';
import { fieldsLine } from '@/lib/land/jobs/jobTexts';
import { Live } from '@/ui/kit/Live';
import { NoRows } from '@/ui/kit/NoRows';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { FarmMap } from '../FarmMap';
import { MapBox } from './MapBox';
import type { EditedJob } from './useJob';

/** The farm's fields on a map, to tap those that the job is on. */
export function PickFields({ all, fields, toggle, records }: EditedJob & { records: Records<unknown> }) {
  if (!all.length) return <NoRows records={records}>Add your fields on the farm map first.</NoRows>;
  return (
    <View style={styles.block}>
      <MapBox>
        <FarmMap fields={all} selected={fields.map(({ id }) => id)} onFieldPress={toggle} showMe={false} />
      </MapBox>
      <Live>
        {fields.length ? <Body style={styles.picked}>{fieldsLine(fields)}</Body> : <Body>Nothing picked yet.</Body>}
      </Live>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: 12 },
  picked: { fontWeight: '700', color: colors.ink },
});
