import { StyleSheet } from 'react-native';
import type { RunningSession } from '@/lib/weighing/session/runSession';
import { select } from '@/lib/weighing/session/session';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { Heading } from '@/ui/kit/text';
import { useSettling } from '@/ui/kit/useSettling';
import { useWatched } from '@/ui/kit/useWatched';

/**
 * Asks who stands on the scales, where nobody can tell. It stands above all else: no weight is added until it is answered,
 * and on a small phone, or above the keyboard, the rest may be out of sight.
 */
export function WhichOne({ running: { shown, change } }: { running: RunningSession }) {
  const { asked, choices, notice, wanted } = useWatched(shown);
  const settling = useSettling(wanted);
  if (!asked) return null;
  return (
    <Card style={[styles.card, settling]}>
      <Live role="alert">
        <Heading>{notice}</Heading>
      </Live>
      {choices.map((choice) => (
        <BigButton key={choice.id} far title={choice.tag} onPress={() => change((now) => select(now, choice))} />
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 8, padding: 14 } });
