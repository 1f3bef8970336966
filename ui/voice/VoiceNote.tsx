import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { clock, shape } from '@/lib/base/voice';
import { RoundButton } from '@/ui/kit/RoundButton';
import { Settling } from '@/ui/kit/Settling';
import { Sign } from '@/ui/kit/Sign';
import { Mono } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { useVoiceNote, type Sound } from './useVoiceNote';

type Props = Sound & {
  /** The message's id, which the bars are drawn from. */
  id: string;
  /** Its length, where that is known before it plays. */
  seconds?: number | null;
};

/** One voice note in a conversation. */
export function VoiceNote({ id, seconds, ...sound }: Props) {
  const { state, at, length: told, press } = useVoiceNote(sound);
  const bars = useMemo(() => shape(id), [id]);
  const length = told || seconds || 0;
  const played = length ? Math.min(1, at / length) : 0;
  const isPlaying = state === 'playing';
  const time = state === 'idle' ? length : at;
  return (
    <View style={styles.note}>
      {/* The second of two quick taps would pause it again. */}
      <Settling moved={isPlaying}>
        <RoundButton dark label={isPlaying ? 'Pause voice note' : 'Play voice note'} onPress={press}>
          <Sign name={isPlaying ? 'pause' : 'play'} color={colors.bg} />
        </RoundButton>
      </Settling>
      <View style={styles.bars}>
        {bars.map((height, i) => (
          <View key={i} style={[styles.bar, { height: 4 + 20 * height }, i / bars.length >= played && styles.ahead]} />
        ))}
      </View>
      {/* How long one is that only the service host has, its first playing tells. */}
      <Mono style={styles.time}>
        {state === 'loading' ? '…' : state === 'idle' && !length ? '' : clock(1000 * time)}
      </Mono>
    </View>
  );
}

const styles = StyleSheet.create({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    maxWidth: '100%',
    padding: 8,
    paddingRight: 16,
    borderRadius: (touch.min + 16) / 2,
    borderWidth: 1,
    borderColor: colors.edge,
    backgroundColor: colors.surface,
  },
  bars: { flexDirection: 'row', alignItems: 'center', gap: 2, height: 24, flexShrink: 1, overflow: 'hidden' },
  bar: { width: 3, borderRadius: 1.5, backgroundColor: colors.ink },
  ahead: { opacity: 0.3 },
  time: { minWidth: 34 },
});
