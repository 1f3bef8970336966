import { StyleSheet } from 'react-native';
import { localDay } from '@/lib/base/days';
import { shortDay } from '@/lib/base/when';
import { pairWand } from '@/lib/weighing/wand/pairWand';
import { nothingCameChecks, notPairedLine } from '@/lib/weighing/wand/wands';
import { WandBox } from '@/ui/herd/tags/WandBox';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { Numbered } from './Numbered';
import { OddRead } from './OddRead';
import { ReadTags } from './ReadTags';
import type { TestState, WandTest } from './useWandTest';

type Props = {
  test: WandTest;
  /** When a read last came through. */
  workedAt?: string;
  /** A reader that can be heard and isn't paired. */
  unpaired?: string;
};

const BUTTON: Record<TestState, string> = {
  idle: 'Connect',
  waiting: 'Waiting…',
  ok: 'Check again',
  nothing: 'Try again',
};

/** Tries the wand: it is asked for a read, and what came is shown. */
export function WandCard({ test, workedAt, unpaired }: Props) {
  const { state, reads, odd, box, start, reader } = test;
  const nothing = state === 'nothing';
  const ok = state === 'ok';
  return (
    <Card style={[styles.card, nothing && styles.warned]}>
      <Live style={styles.words}>
        <Heading style={nothing ? styles.warning : ok && styles.works}>{titleOf(state, workedAt)}</Heading>
        {nothing ? <Numbered lines={nothingCameChecks()} /> : <Body>{textOf(state, workedAt)}</Body>}
      </Live>
      {(state === 'waiting' || ok || reads.length > 0) && (
        <WandBox {...reader} box={box} autoFocus placeholder="Read a tag here" aria-label="Read a tag here" />
      )}
      {odd ? <OddRead text={odd} /> : null}
      <ReadTags tags={reads} />
      {unpaired && !ok ? <Body style={styles.warning}>{notPairedLine(unpaired)}</Body> : null}
      <Pair>
        <BigButton half title={BUTTON[state]} onPress={start} />
        {!ok && <BigButton half variant="ghost" title="Bluetooth" onPress={pairWand} />}
      </Pair>
    </Card>
  );
}

function titleOf(state: TestState, workedAt?: string) {
  if (state === 'waiting') return 'Now read any tag…';
  if (state === 'ok') return '✓ Wand connected';
  if (state === 'nothing') return 'Nothing came through';
  return workedAt ? 'Your wand' : 'Connect your wand';
}

function textOf(state: TestState, workedAt?: string) {
  if (state === 'waiting') return 'Point the wand at an ear tag (or a loose one) and press its read button.';
  if (state === 'ok')
    return "It's working with Tavrel. Tap any tag box in the app, read the tag, and the animal is picked.";
  if (!workedAt) return 'Tap Connect and read a tag. Not paired yet? The steps are below.';
  return `Last worked ${shortDay(localDay(new Date(workedAt)))}. Tap Connect and read a tag.`;
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  warned: { borderColor: colors.twine },
  words: { gap: 6 },
  warning: { fontWeight: '700', color: colors.twine },
  works: { color: colors.go },
});
