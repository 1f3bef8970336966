import { StyleSheet, View } from 'react-native';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';
import { stockOnMap } from '@/lib/land/map/stockOnMap';
import type { FieldRecord } from '@/lib/store/land/fields';
import { Icon } from '@/ui/icons';
import { Coming } from '@/ui/kit/Coming';
import { NoRows } from '@/ui/kit/NoRows';
import { Body, Label } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { GroupChip } from './GroupChip';
import { Panel, PanelPage } from './Panel';

type Props = {
  land: Land;
  records: Records<Recorded>;
  /** A group was pressed for longer. */
  onShow: (place: FieldRecord) => void;
  onClose: () => void;
};

/** Where each stock group is, and those that aren't anywhere yet. */
export function StockPanel({ land, records, onShow, onClose }: Props) {
  const { placed, elsewhere } = records.data ? stockOnMap(records.data.context) : { placed: [], elsewhere: [] };
  const places = [...land.fields, ...land.buildings];
  return (
    <Panel title="Stock" onClose={onClose}>
      <PanelPage>
        <Body>Each group’s field is its colour on the map. Tap a group to move it.</Body>
        {!placed.length && !elsewhere.length && <NoRows records={records}>No stock on the farm yet.</NoRows>}
        {placed.length > 0 && (
          <View style={styles.chips}>
            {placed.map((herd) => {
              const { group, head, colour, stay } = herd;
              const place = places.find(({ id }) => id === stay.fieldId);
              return (
                <GroupChip
                  key={group.key + stay.fieldId}
                  herd={herd}
                  mark={<View style={[styles.colour, { backgroundColor: colour }]} />}
                  place={place?.name ?? 'On the map'}
                  label={`${group.label}, ${head}, in ${place?.name ?? 'a field'}. Move them`}
                  onLongPress={place && (() => onShow(place))}
                />
              );
            })}
          </View>
        )}
        {elsewhere.length > 0 &&
          (records.coming ? (
            <Coming when={records.coming} />
          ) : (
            <>
              <Label>Not on the map yet</Label>
              <View style={styles.chips}>
                {elsewhere.map((herd) => (
                  <GroupChip
                    key={herd.group.key}
                    herd={herd}
                    mark={<Icon name={herd.group.kind === 'cattle' ? 'cow' : 'sheep'} size={24} />}
                  />
                ))}
              </View>
            </>
          ))}
      </PanelPage>
    </Panel>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  colour: { width: 20, height: 20, borderWidth: 1, borderColor: colors.flint, borderRadius: 6 },
});
