import { Pressable, ScrollView, StyleSheet } from 'react-native';
import { COLOUR_BY, type ColourBy } from '@/lib/land/map/colourings';
import { chosen } from '@/ui/kit/chosen';
import { Heading, Small, Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';
import { overMap } from './overMap';

type Props = { by: ColourBy; onPick: (by: ColourBy) => void };

/** What the fields can be coloured by. */
export const ColourMenu = ({ by, onPick }: Props) => (
  <ScrollView style={styles.menu} contentContainerStyle={styles.inside}>
    <Heading style={styles.heading}>Colour the fields by</Heading>
    {COLOUR_BY.map(({ key, label, hint }) => (
      <Pressable
        key={key}
        role="button"
        {...chosen(key === by)}
        onPress={() => onPick(key)}
        style={({ pressed }) => [styles.option, key === by && styles.on, pressed && styles.pressed]}
      >
        <Text style={styles.label}>{label}</Text>
        <Small style={styles.hint}>{hint}</Small>
      </Pressable>
    ))}
  </ScrollView>
);

const styles = StyleSheet.create({
  menu: { ...overMap, flexGrow: 0, flexShrink: 1, width: '100%', maxWidth: 340 },
  inside: { padding: 6 },
  heading: { paddingHorizontal: 10, paddingVertical: 6 },
  option: {
    minHeight: touch.min,
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: radius.chip,
  },
  on: { backgroundColor: colors.lime },
  pressed: { opacity: 0.7 },
  label: { fontWeight: '700', fontSize: 16 },
  hint: { fontSize: 13, lineHeight: 17, color: colors.inkSoft },
});
