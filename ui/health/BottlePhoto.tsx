import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { shown, type Medicine } from '@/lib/health/medicineInHand';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import type { LookUp } from './useLookUp';

type Props = { medicine: Medicine } & Pick<LookUp, 'reading' | 'photographBottle'>;

/** Offers to read the bottle's label; while something is being found out, says what in its place. */
export function BottlePhoto({ medicine, reading, photographBottle }: Props) {
  const { info, error, asking } = shown(medicine);
  const busy = reading || asking;
  return (
    <>
      <View style={styles.place}>
        {/* They keep their place: a tap on "Next" that ends the typing must not find it moved. */}
        <View aria-hidden={busy} style={busy && styles.hidden}>
          <BigButton
            title={info ? 'Photograph it again' : 'Photograph the bottle'}
            variant={info ? 'ghost' : 'primary'}
            disabled={busy}
            onPress={() => photographBottle()}
          />
          <LinkLine title="Or choose a photo you've taken" disabled={busy} onPress={() => photographBottle(false)} />
        </View>
        {busy && (
          <View style={[StyleSheet.absoluteFill, styles.instead]}>
            <Busy medicine={medicine} reading={reading} />
          </View>
        )}
      </View>
      <Trouble words={error} />
    </>
  );
}

/** What is being found out. */
export function Busy({ medicine, reading }: Pick<Props, 'medicine' | 'reading'>) {
  if (!reading && !shown(medicine).asking) return null;
  return (
    <Live role="status" style={styles.busy}>
      <ActivityIndicator color={colors.pasture} />
      <Body style={styles.words}>
        {reading ? 'Reading the label and looking it up… about 20 seconds' : 'Looking the withdrawal up…'}
      </Body>
    </Live>
  );
}

export const Trouble = ({ words }: { words?: string | null }) =>
  words ? (
    <Live role="status">
      <Body style={styles.trouble}>{words}</Body>
    </Live>
  ) : null;

const styles = StyleSheet.create({
  place: { marginBottom: 14 },
  hidden: { opacity: 0 },
  instead: { justifyContent: 'center' },
  busy: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 14 },
  words: { flex: 1 },
  trouble: { fontWeight: '700', color: colors.twine, marginBottom: 14 },
});
