import { StyleSheet, View } from 'react-native';
import { COLOUR_BY, type ColourBy, type LegendRow } from '@/lib/land/map/colourings';
import { Control } from '@/ui/kit/Control';
import { wordWide } from '@/ui/kit/largeText';
import { Text } from '@/ui/kit/text';
import { ColourMenu } from './ColourMenu';
import { Legend } from './Legend';
import { atSide, overMap } from './overMap';
import type { Space } from './useSpace';
import { PictureTag, ViewSwitch } from './ViewSwitch';

type Props = {
  space: Space;
  by: ColourBy;
  /** The legend; missing until the records have been read. */
  rows?: readonly LegendRow[];
  /** The menu of colourings is open. */
  choosing: boolean;
  onChoose: (choosing: boolean) => void;
  onPick: (by: ColourBy) => void;
  /** While something is told over the map, the colours are out of the way. */
  telling: boolean;
};

/** What the ground shows, and what the fields are coloured by. */
export function MapControls({ space, by, rows, choosing, onChoose, onPick, telling }: Props) {
  const { label } = COLOUR_BY.find(({ key }) => key === by)!;
  const pick = (key: ColourBy) => {
    onPick(key);
    onChoose(false);
  };
  return (
    <View style={styles.over}>
      {!telling && (choosing ? <ColourMenu by={by} onPick={pick} /> : rows && <Legend by={by} rows={rows} />)}
      <PictureTag {...space} />
      <View style={styles.row}>
        <ViewSwitch {...space} />
        {!telling && (
          <Control
            label={`Colour the fields by. Now ${label}`}
            open={choosing}
            onPress={() => onChoose(!choosing)}
            style={[styles.colour, wordWide]}
          >
            <Text aria-hidden style={styles.label}>
              {choosing ? 'Close' : `Colour: ${label}`}
            </Text>
          </Control>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // The menu may need all of the map's height. At its foot the map names its maker, which has to be seen.
  over: {
    ...StyleSheet.absoluteFill,
    ...atSide,
    justifyContent: 'flex-end',
    gap: 6,
    padding: 8,
    paddingBottom: 35,
    pointerEvents: 'box-none',
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, pointerEvents: 'box-none' },
  colour: {
    ...overMap,
    overflow: 'hidden',
    flexBasis: 92,
    flexGrow: 1,
    maxWidth: 160,
    justifyContent: 'center',
    paddingHorizontal: 8,
  },
  label: { fontWeight: '700', fontSize: 14, textAlign: 'center' },
});
