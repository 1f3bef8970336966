import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { ScaleState } from '@/lib/weighing/scales/scaleLink';
import { Card } from '@/ui/kit/Card';
import { Figure } from '@/ui/kit/Figure';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useReading, useSilence } from './useScale';

/** How the scale stands, and what it shows. */
export const ScaleCard = ({ state: { status, name, error } }: { state: ScaleState }) => (
  <Card lifted style={styles.card}>
    <Heading>{(status === 'connected' && name) || 'Scales'}</Heading>
    {status === 'connected' ? (
      <Weight />
    ) : status === 'scanning' || status === 'connecting' ? (
      <Live role="status" style={styles.busy}>
        <ActivityIndicator color={colors.pasture} />
        <Body style={styles.words}>{status === 'scanning' ? 'Looking…' : `Connecting to ${name}…`}</Body>
      </Live>
    ) : (
      <Body>
        Turn the weigh bars on, and fully close the Datamars app on any phone — while it's connected the scale can't be
        seen. The scale may show as "Unnamed device": pick the one with the strongest signal.
      </Body>
    )}
    {status === 'error' && (
      <Live role="alert">
        <Body style={styles.error}>{error}</Body>
      </Live>
    )}
  </Card>
);

function Weight() {
  const reading = useReading();
  const isOld = useSilence();
  if (!reading)
    return (
      <Body>
        Connected. Put some weight on the bars — if no number shows, tap "What it's sending" below and send it to us.
      </Body>
    );
  const { kg, steady } = reading;
  const color = steady && !isOld ? colors.ink : colors.flint;
  return (
    <View>
      <Figure maxFontSizeMultiplier={1.4} style={[styles.weight, { color }]}>
        {`${kg} kg`}
      </Figure>
      <Body style={[styles.state, { color }]}>
        {isOld ? 'The last weight sent. Nothing new since.' : steady ? '✓ Steady' : 'Settling…'}
      </Body>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  busy: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  error: { fontWeight: '700', color: colors.twine },
  weight: { fontSize: 52, lineHeight: 58, letterSpacing: -2 },
  state: { fontWeight: '700' },
});
