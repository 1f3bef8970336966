import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, useWindowDimensions, View } from 'react-native';
import { clock, type Trace } from '@/lib/base/voice';
import { stayAwake } from '@/lib/device/awake';
import { Icon } from '@/ui/icons';
import { RoundButton } from '@/ui/kit/RoundButton';
import { Sign } from '@/ui/kit/Sign';
import { Body, Mono } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

type Props = {
  levels: Trace;
  ms: number;
  onCancel: () => unknown;
  onDone: () => unknown;
  doneLabel?: string;
  /** What was understood so far; not given where sound alone is recorded. */
  words?: string;
};

/** Whoever seems to talk for longer, in ms, has left the phone lying: it may lock itself, which ends the talk. */
const LONGEST = 5 * 60_000;

/** Shows that somebody is listened to, for as long as that is so. */
export function ListeningBar({ levels, ms, onCancel, onDone, doneLabel = 'Done talking', words }: Props) {
  // Nobody touches the phone while they talk, and a locked one listens no longer.
  const isForgotten = ms > LONGEST;
  useEffect(() => (isForgotten ? undefined : stayAwake()), [isForgotten]);
  return (
    <View style={styles.box}>
      {words !== undefined && <Words>{words || 'Listening…'}</Words>}
      <View style={styles.pill}>
        <RoundButton label="Cancel" onPress={onCancel}>
          <Sign name="cross" color={colors.milkFixed} />
        </RoundButton>
        <View accessible role="img" aria-label="Listening" style={styles.middle}>
          <Dot />
          <Mono style={styles.time}>{clock(ms)}</Mono>
          <View style={styles.bars}>
            {levels.map((level, i) => (
              <Bar key={i} level={level} />
            ))}
          </View>
        </View>
        <RoundButton label={doneLabel} onPress={onDone}>
          <View style={styles.done}>
            <Icon name="tick" color={colors.black} />
          </View>
        </RoundButton>
      </View>
    </View>
  );
}

/** The latest three lines stay in view, and what doesn't fit is cut off above. */
const Words = ({ children }: { children: string }) => (
  <View style={[styles.words, { maxHeight: 3 * LINE * useWindowDimensions().fontScale }]}>
    <Body>{children}</Body>
  </View>
);

function Dot() {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const fade = (toValue: number) =>
      Animated.timing(opacity, {
        toValue,
        duration: 650,
        easing: Easing.inOut(Easing.sin),
        useNativeDriver: true,
      });
    const pulse = Animated.loop(Animated.sequence([fade(0.25), fade(1)]));
    pulse.start();
    return () => pulse.stop();
  }, [opacity]);
  return <Animated.View style={[styles.dot, { opacity }]} />;
}

function Bar({ level }: { level: number }) {
  const [scaleY] = useState(() => new Animated.Value(level));
  useEffect(() => {
    const move = { toValue: level, duration: 140, easing: Easing.out(Easing.quad), useNativeDriver: true };
    Animated.timing(scaleY, move).start();
  }, [scaleY, level]);
  return <Animated.View style={[styles.bar, { transform: [{ scaleY }] }]} />;
}

const LINE = 23;
const styles = StyleSheet.create({
  box: { flex: 1, gap: 10 },
  words: { overflow: 'hidden', justifyContent: 'flex-end', paddingHorizontal: 6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: touch.min / 2,
    backgroundColor: colors.black,
  },
  middle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: colors.twineFixed },
  time: { color: colors.milkFixed, fontSize: 15 },
  bars: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', height: 30 },
  bar: { width: 3, height: 30, borderRadius: 1.5, backgroundColor: colors.milkFixed },
  done: {
    width: 42,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.milkFixed,
  },
});
