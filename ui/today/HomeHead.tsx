import { StyleSheet, View } from 'react-native';
import { dayInWords, homeHead } from '@/lib/today/home';
import { Slab, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** The day and the farm's name. Nothing is called saved that can't be read. */
export function HomeHead({ isReadable }: { isReadable: boolean }) {
  const { data: farm } = useRecords(homeHead);
  const { cattleRegister } = usePack().livestock;
  return (
    <View style={styles.head}>
      <View style={styles.top}>
        <Text style={styles.day}>{dayInWords()}</Text>
        {isReadable && (
          <>
            <View style={styles.dot} />
            <Text style={styles.saved}>Saved</Text>
          </>
        )}
      </View>
      {/* A blank keeps the line's height until the name is read. */}
      <Slab role="heading">{farm ? farm.name || 'Tavrel' : ' '}</Slab>
      {farm?.isTest && <Text style={styles.test}>{`Test herd: made-up animals, never sent to ${cattleRegister}`}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: 'flex-start', marginBottom: 18 },
  top: { flexDirection: 'row', alignItems: 'center', alignSelf: 'stretch', gap: 6 },
  day: { flex: 1, fontWeight: '600', fontSize: 15, color: colors.flint },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: colors.go },
  saved: { fontWeight: '600', fontSize: 13.5, color: colors.flint },
  test: {
    marginTop: 8,
    paddingHorizontal: 12,
    paddingVertical: 5,
    fontWeight: '600',
    fontSize: 13,
    color: colors.wait,
    backgroundColor: colors.waitTint,
    borderRadius: radius.chip,
  },
});
