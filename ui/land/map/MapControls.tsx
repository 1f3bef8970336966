import { Pressable, StyleSheet, View } from 'react-native';
import { COLOUR_BY, type ColourBy, type LegendRow } from '@/lib/land/map/colourings';
import { wordWide } from '@/ui/kit/largeText';
import { Text } from '@/ui/kit/text';
import { ColourMenu } from './ColourMenu';
import { Legend } from './Legend';
import { overMap } from './overMap';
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
    <View style={styles.controls}>
      {!telling && (choosing ? <ColourMenu by={by} onPick={pick} /> : rows && <Legend by={by} rows={rows} />)}
      <PictureTag {...space} />
      <View style={styles.row}>
        <ViewSwitch {...space} />
        {!telling && (
          <Pressable
            role="button"
            aria-label={`Colour the fields by. Now ${label}`}
            aria-expanded={choosing}
            onPress={() => onChoose(!choosing)}
            style={({ pressed }) => [styles.colour, wordWide, pressed && styles.pressed]}
          >
            <Text style={styles.label}>{choosing ? 'Close' : `Colour: ${label}`}</Text>
          </Pressable>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  controls: { flexShrink: 1, justifyContent: 'flex-end', gap: 6, pointerEvents: 'box-none' },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, pointerEvents: 'box-none' },
  colour: { ...overMap, flexBasis: 92, flexGrow: 1, maxWidth: 160, justifyContent: 'center', paddingHorizontal: 8 },
  pressed: { opacity: 0.85 },
  label: { fontWeight: '700', fontSize: 14, textAlign: 'center' },
});
