import { useNavigation, usePreventRemove } from 'expo-router/react-navigation';
import { useRef, useState, type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View, type ScrollView } from 'react-native';
import { colors } from '@/ui/theme';
import { BigButton } from './BigButton';
import { Card } from './Card';
import { Screen } from './Screen';
import { Body, Slab } from './text';
import { usePress } from './usePress';

export type WizardStep = {
  key: string;
  /** The question. */
  title: string;
  hint?: string | null;
  /** A function gets the wizard's own button, to place it itself; such a step also sets `ownNext`. */
  body: ReactNode | ((next: ReactNode) => ReactNode);
  /** Only `false` holds the step back. */
  ready?: boolean;
  /** What is missing, said when the button is pressed too early. */
  missing?: string | null;
  /** The wizard draws no button under the body. */
  ownNext?: boolean;
};

type Props = {
  steps: readonly WizardStep[];
  /** While a promise that it returns is unsettled, it isn't called again. */
  onSave: () => unknown;
  saveTitle?: string;
  saving?: boolean;
  /** The index of the step to open with. */
  startAt?: number;
};

/** Asks one question a step, and saves from the last: by custom a `Summary` of what will be kept. */
export function Steps({ steps, onSave, saveTitle = 'Save — done', saving = false, startAt = 0 }: Props) {
  const [index, setIndex] = useState(startAt);
  const [nudge, setNudge] = useState('');
  const scroll = useRef<ScrollView>(null);
  const save = usePress(onSave);
  const navigation = useNavigation();

  const last = steps.length - 1;
  const at = Math.min(index, last); // the list may have become shorter
  const step = steps[at];

  const show = (next: number) => {
    setIndex(next);
    scroll.current?.scrollTo({ y: 0, animated: false });
  };
  const back = () => {
    setNudge('');
    show(at - 1);
  };
  // A wizard that is saving or has saved may go; what isn't a Back (a screen put in its place) may too.
  usePreventRemove(at > 0 && !saving, ({ data }) => {
    if (/BACK|POP/.test(data.action.type)) back();
    else navigation.dispatch(data.action);
  });
  if (!step) return null;

  const press = () => {
    if (step.ready === false) return setNudge(step.missing || 'Fill this in first.');
    setNudge('');
    if (at === last) save();
    else show(at + 1);
  };

  const next = (
    <BigButton
      title={at < last ? 'Next' : saving ? 'Saving…' : saveTitle}
      variant={step.ready === false ? 'ghost' : 'primary'}
      disabled={saving}
      onPress={press}
    />
  );
  return (
    <Screen ref={scroll}>
      <View style={styles.bars}>
        {steps.map(({ key }, i) => (
          <View key={key} style={[styles.bar, i <= at && styles.done]} />
        ))}
      </View>
      <View aria-live="polite">
        <Body style={styles.count}>{`Step ${at + 1} of ${steps.length}`}</Body>
        <Slab role="heading">{step.title}</Slab>
      </View>
      {step.hint ? <Body style={styles.hint}>{step.hint}</Body> : null}
      {/* By its key, so that no text box of one step lives on in the next. */}
      <View key={step.key} style={styles.body}>
        {typeof step.body === 'function' ? step.body(next) : step.body}
      </View>
      {nudge ? (
        <Body role="alert" style={styles.nudge}>
          {nudge}
        </Body>
      ) : null}
      {!step.ownNext && next}
      {at > 0 && <BigButton title="Back" variant="ghost" onPress={back} style={styles.back} />}
    </Screen>
  );
}

type Row = readonly [label: string, value: ReactNode];

/** What will be saved, a row an answer. Rows without a value are left out. */
export function Summary({ rows }: { rows: readonly Row[] }) {
  const { fontScale } = useWindowDimensions();
  const given = rows.filter(([, value]) => value != null && value !== '' && value !== false);
  return (
    <Card style={styles.card}>
      {given.map(([label, value], i) => (
        <View key={i} style={[styles.row, i > 0 && styles.ruled]}>
          <Body style={[styles.label, { width: 120 * fontScale }]}>{label}</Body>
          <View style={[styles.value, { flexBasis: 100 * fontScale }]}>
            {typeof value === 'object' ? value : <Body style={styles.words}>{value}</Body>}
          </View>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 5, marginBottom: 16 },
  bar: { flex: 1, height: 5, borderRadius: 3, backgroundColor: colors.track },
  done: { backgroundColor: colors.pasture },
  count: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: colors.flint, marginBottom: 4 },
  hint: { color: colors.flint, marginTop: 6 },
  body: { marginTop: 20, marginBottom: 14 },
  nudge: { fontWeight: '700', color: colors.twine, marginBottom: 12 },
  back: { marginTop: 10 },
  card: { paddingVertical: 0, paddingHorizontal: 16 },
  // Enlarged words that don't fit beside each other stand under each other.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', columnGap: 10, paddingVertical: 12 },
  ruled: { borderTopWidth: 1, borderTopColor: colors.track },
  label: { color: colors.flint },
  value: { flexGrow: 1, flexShrink: 1 },
  words: { fontWeight: '700', color: colors.ink },
});
