import { router } from 'expo-router';
import { useRef, useState, type ReactNode } from 'react';
import { Platform, StyleSheet, View, type ScrollView } from 'react-native';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { BigButton } from './BigButton';
import { Live } from './Live';
import { Screen } from './Screen';
import { Body, Hint, Slab } from './text';
import { useInFront } from './useInFront';
import { useOwnBack } from './useOwnBack';
import { usePress } from './usePress';
import { useSettling } from './useSettling';

export type WizardStep = {
  key: string;
  /** The question. */
  title: string;
  hint?: string | null;
  /** A function gets the wizard's own button and places it; there is none under the body then. */
  body: ReactNode | ((next: ReactNode) => ReactNode);
  /** Only `false` holds the step back. */
  ready?: boolean;
  /** What is missing, said when the button is pressed too early. */
  missing?: string | null;
  /** Called as the wizard's button leads on from here. */
  onNext?: () => void;
  /** The step has buttons of its own in place of the wizard's. */
  ownNext?: boolean;
};

type Props<Saved> = {
  steps: readonly WizardStep[];
  /** Asked first, from the last step; false leaves everything as it stands. */
  confirm?: () => Promise<boolean>;
  /** Saves. Of a failure the wizard tells. */
  onSave: () => Promise<Saved>;
  /** Leads out of the wizard once it is saved; unless told otherwise, back to where it was opened. */
  onSaved?: (saved: Saved) => unknown;
  saveTitle?: string;
  /** For a step whose own buttons save: true from the press until the wizard has gone. */
  saving?: boolean;
  /** The index of the step to open with. */
  startAt?: number;
};

/** In a browser it's said as the focus comes to it, and needn't be once more. */
const Question = Platform.OS === 'web' ? View : Live;

const NO_NUDGE = { words: '', presses: 0 };

/**
 * Asks one question a step, and saves from the last: by custom a `Summary` of what will be kept. Each Back leads one step
 * back, and out of the wizard only from the first.
 */
export function Steps<Saved>({
  steps: asked,
  confirm,
  onSave,
  onSaved = () => router.back(),
  saveTitle = 'Save — done',
  saving = false,
  startAt = 0,
}: Props<Saved>) {
  const [index, setIndex] = useState(startAt);
  const [nudge, setNudge] = useState(NO_NUDGE);
  const [running, setRunning] = useState<typeof asked | null>(null);
  const steps = running ?? asked; // what is saved changes the records that these follow from
  const saved = useRef(false);
  const inFront = useInFront();
  const scroll = useRef<ScrollView>(null);
  const question = useRef<View>(null);

  const last = steps.length - 1;
  const at = Math.min(index, last); // the list may have become shorter
  const step = steps[at];
  const settling = useSettling(step?.key);
  const busy = saving || !!running;

  const show = (next: number) => {
    setNudge(NO_NUDGE);
    setIndex(next);
    scroll.current?.scrollTo({ y: 0, animated: false });
    // From here the Tab key leads on to the answers; where it stood there may be no button any more.
    if (Platform.OS === 'web') question.current?.focus();
  };
  const back = () => busy || show(at - 1);
  useOwnBack({ own: !saving && (!!running || at > 0), onBack: back, leaving: saved });

  const save = usePress(async () => {
    if (confirm && !(await confirm())) return;
    setRunning(asked);
    const done = await trySave(onSave);
    // Once it is saved the wizard only has to go, and its button stays off meanwhile.
    if (!done) return setRunning(null);
    saved.current = true;
    await inFront();
    await onSaved(done.result);
  });
  if (!step) return null;

  const press = () => {
    if (step.ready === false)
      return setNudge(({ presses }) => ({ words: step.missing || 'Fill this in first.', presses: presses + 1 }));
    step.onNext?.();
    if (at < last) return show(at + 1);
    setNudge(NO_NUDGE);
    save();
  };
  const next = (
    <View>
      {nudge.words && step.ready === false ? (
        // By each press anew, so that it's said once more.
        <Live key={nudge.presses} role="alert">
          <Body style={styles.nudge}>{nudge.words}</Body>
        </Live>
      ) : null}
      <BigButton
        title={at < last ? 'Next' : busy ? 'Saving…' : saveTitle}
        variant={step.ready === false ? 'ghost' : 'primary'}
        disabled={busy}
        onPress={press}
      />
    </View>
  );
  const { body } = step;
  const placed = typeof body === 'function';
  return (
    // The second of two quick taps on "Next" would land on whatever the new step has there.
    <Screen ref={scroll} style={settling}>
      {last > 0 && (
        <View style={styles.bars}>
          {steps.map(({ key }, i) => (
            <View key={key} style={[styles.bar, i <= at && styles.done]} />
          ))}
        </View>
      )}
      <Question ref={question} tabIndex={-1} style={styles.question}>
        {last > 0 && <Body style={styles.count}>{`Step ${at + 1} of ${steps.length}`}</Body>}
        <Slab role="heading">{step.title}</Slab>
      </Question>
      {step.hint ? <Hint>{step.hint}</Hint> : null}
      {/* By its key, so that no text box of one step lives on in the next. */}
      <View key={step.key} style={styles.body}>
        {placed ? body(next) : body}
      </View>
      {!placed && !step.ownNext && next}
      {at > 0 && <BigButton title="Back" variant="ghost" disabled={busy} onPress={back} style={styles.back} />}
    </Screen>
  );
}

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 5, marginBottom: 16 },
  bar: { flex: 1, height: 5, borderRadius: 3, backgroundColor: colors.track },
  done: { backgroundColor: colors.pasture },
  question: { outlineWidth: 0 }, // there is nothing on it to press
  count: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: colors.flint, marginBottom: 4 },
  body: { marginTop: 20, marginBottom: 14 },
  nudge: { fontWeight: '700', color: colors.twine, marginBottom: 12 },
  back: { marginTop: 10 },
});
