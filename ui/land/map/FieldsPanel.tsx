import { router } from 'expo-router';
import { FlatList, StyleSheet, View } from 'react-native';
import type { LandNews } from '@/lib/land/map/landNews';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';
import { fieldCountLine, placeLine, slurryLine } from '@/lib/land/map/placeWords';
import type { FieldRecord } from '@/lib/store/land/fields';
import { BigButton } from '@/ui/kit/BigButton';
import { scrolling } from '@/ui/kit/Frame';
import { Row } from '@/ui/kit/Row';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { Panel } from './Panel';

type Props = {
  land: Land;
  news: LandNews;
  recorded?: Recorded;
  onPick: (place: FieldRecord) => void;
  onClose: () => void;
};

/** All fields and buildings, also for who can't find them on the map. */
export function FieldsPanel({ land, news, recorded, onPick, onClose }: Props) {
  const slurry = recorded && slurryLine(land, recorded.context);
  return (
    <Panel title="Fields" onClose={onClose}>
      <FlatList
        {...scrolling}
        style={styles.list}
        data={[...land.fields, ...land.buildings]}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <Row
            chevron
            title={item.name}
            sub={placeLine(item, news, recorded?.context)}
            onPress={() => onPick(item)}
            style={styles.row}
          />
        )}
        ListHeaderComponent={
          <View style={styles.head}>
            <Body>{fieldCountLine(land.fields)}</Body>
            {slurry && <Body style={slurry.isShort && styles.short}>{slurry.text}</Body>}
          </View>
        }
        ListFooterComponent={
          <View style={styles.foot}>
            <BigButton variant="ghost" title="Add a field or shed" onPress={() => router.push('/field-add')} />
          </View>
        }
      />
    </Panel>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 0, flexShrink: 1 },
  head: { paddingHorizontal: 20, paddingBottom: 10 },
  short: { fontWeight: '700', color: colors.twine },
  row: { paddingHorizontal: 4, borderTopWidth: 1, borderTopColor: colors.track },
  foot: { padding: 20, borderTopWidth: 1, borderTopColor: colors.track },
});
