import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { Drawing, Job } from '@/lib/land/drawing';
import { bannerCredit, bannerMain, bannerSub } from '@/lib/land/drawingWords';
import { cardLook } from '@/ui/kit/Card';
import { Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Says over the map what to do on it. */
export function Banner({ job, drawing }: { job: Job; drawing: Drawing }) {
  const main = bannerMain(job, drawing);
  const sub = bannerSub(job, drawing);
  const credit = bannerCredit(job, drawing);
  if (drawing.step === 'name' || !main) return null;
  return (
    <View aria-live="polite" style={styles.banner}>
      {drawing.asking && <ActivityIndicator color={colors.pasture} />}
      <View style={styles.words}>
        <Heading {...capped}>{main}</Heading>
        {sub ? (
          <Small {...capped} style={styles.sub}>
            {sub}
          </Small>
        ) : null}
        {credit ? (
          <Small {...capped} style={styles.credit}>
            {credit}
          </Small>
        ) : null}
      </View>
    </View>
  );
}

/** Larger still, it would cover the map. */
const capped = { maxFontSizeMultiplier: 1.4 };

const styles = StyleSheet.create({
  banner: {
    ...cardLook,
    position: 'absolute',
    top: 10,
    left: 10,
    right: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  words: { flex: 1 },
  sub: { color: colors.inkSoft },
  credit: { fontSize: 12, lineHeight: 17 },
});
