import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '@/ui/icons';
import { useInsets } from '@/ui/kit/Frame';
import { TabLabel } from '@/ui/tabBar';
import { colors, touch } from '@/ui/theme';

const TABS = [
  { key: 'fields', label: 'Fields', icon: 'fence' },
  { key: 'stock', label: 'Stock', icon: 'cow' },
  { key: 'jobs', label: 'Jobs', icon: 'tractor' },
  { key: 'crops', label: 'Crops', icon: 'wheat' },
  { key: 'more', label: 'More', icon: 'gate' },
] as const;

export type MapTab = (typeof TABS)[number]['key'];

type Props = {
  /** The tab whose panel is in front. */
  open: MapTab | 'look' | null;
  onPress: (tab: MapTab) => void;
};

/** The farm map's own tabs: each shows and hides a panel, and Crops is a screen of its own. */
export function MapTabs({ open, onPress }: Props) {
  const { bottom } = useInsets();
  return (
    <View role="group" aria-label="Farm map" style={[styles.bar, { paddingBottom: bottom }]}>
      {TABS.map(({ key, label, icon }) => {
        const color = key === open ? colors.ink : colors.flint;
        return (
          <Pressable
            key={key}
            role="button"
            aria-expanded={key === 'crops' ? undefined : key === open}
            onPress={() => onPress(key)}
            style={({ pressed }) => [styles.tab, key === open && styles.open, pressed && styles.pressed]}
          >
            <Icon name={icon} size={24} color={color} />
            <TabLabel color={color}>{label}</TabLabel>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', backgroundColor: colors.surface, borderTopWidth: 1, borderTopColor: colors.edge },
  tab: { flex: 1, minHeight: touch.min + 4, alignItems: 'center', justifyContent: 'center', gap: 2, paddingTop: 6 },
  open: { backgroundColor: colors.lime },
  pressed: { opacity: 0.7 },
});
