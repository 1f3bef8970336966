import { router } from 'expo-router';
import { Pressable, StyleSheet } from 'react-native';
import { cardLook } from '@/ui/kit/Card';
import { Small, Text } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { useReading, useScaleState, useSilence } from '../scales/useScale';

/** What the scales show, and whether their weights count; it leads to where they are connected. */
export function ScaleBar({ counts = true }: { counts?: boolean }) {
  const isConnected = useScaleState().status === 'connected';
  const reading = useReading();
  const isOld = useSilence();
  return (
    <Pressable
      role="button"
      onPress={() => router.push('/scales')}
      style={({ pressed }) => [styles.bar, isConnected && styles.connected, pressed && styles.pressed]}
    >
      {isConnected ? (
        <>
          <Text style={styles.weight}>
            {reading ? `${reading.kg} kg` : 'Scales connected'}
            {reading && (
              <Text style={styles.state}>{isOld ? '  last sent' : reading.steady ? '  ✓ steady' : '  settling…'}</Text>
            )}
          </Text>
          <Small>{counts ? 'Steady weights add themselves' : 'No weight counts yet: say where tags are read'}</Small>
        </>
      ) : (
        <Text style={styles.connect}>Connect scales — weights fill themselves in ›</Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  bar: { ...cardLook, minHeight: touch.min, justifyContent: 'center', paddingHorizontal: 16, paddingVertical: 8 },
  connected: { borderColor: colors.ink },
  pressed: { opacity: 0.85 },
  weight: { fontWeight: '800', fontSize: 22 },
  state: { fontWeight: '600', fontSize: 15, color: colors.inkSoft },
  connect: { fontWeight: '700', fontSize: 14 },
});
