import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import type { RunningSession } from '@/lib/weighing/session/runSession';
import { select } from '@/lib/weighing/session/session';
import {
  addTyped,
  isWandsReturn,
  leaveTag,
  missing,
  returnInTag,
  typeKilos,
  typeTag,
} from '@/lib/weighing/session/typing';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Label, Small, type TextInputProps } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { useSettling } from '@/ui/kit/useSettling';
import { useWatched } from '@/ui/kit/useWatched';
import { colors } from '@/ui/theme';
import { useScaleState } from '../scales/useScale';

const TAG = 'Tag — the last few digits will do';

/** Takes the next animal's tag and its weight. */
export function WeighCard({ running: { shown, change } }: { running: RunningSession }) {
  const session = useWatched(shown);
  const { animal, choices, notice, tag, kilos, wanted } = session;
  const tagBox = useRef<{ focus: () => void }>(null);
  const kilosBox = useRef<{ focus: () => void }>(null);

  const isInFront = useIsFocused();
  const isConnected = useScaleState().status === 'connected';
  const focus = useEffectEvent(() => {
    if (!isInFront) return; // else the keyboard would come up over another screen
    if (wanted.box === 'tag') tagBox.current?.focus();
    else if (!isConnected) kilosBox.current?.focus();
  });
  useEffect(() => {
    const timer = setTimeout(() => focus(), 50);
    return () => clearTimeout(timer);
  }, [wanted]);

  const returnInKilos = () =>
    isWandsReturn(session) ? change((now) => ({ ...now, returnDue: false })) : void addWeight();
  const addWeight = () => {
    const words = missing(session);
    if (words) return tell(...words);
    change(addTyped);
  };

  // The second of two quick taps on "Add", or on an animal, would press what stands there next.
  const settling = useSettling(wanted);
  return (
    <Card style={[styles.card, settling]}>
      <Label>{TAG}</Label>
      <View style={styles.line}>
        <TextBox
          ref={tagBox as TextInputProps['ref']}
          aria-label={TAG}
          placeholder="e.g. 00124"
          autoCapitalize="characters"
          autoCorrect={false}
          returnKeyType="next"
          blurOnSubmit={false}
          selectTextOnFocus // the next one's digits take the place of the last one's tag
          value={tag.text}
          onChangeText={(text) => change((now) => typeTag(now, text, Date.now()))}
          onSubmitEditing={() => change(returnInTag)}
          onBlur={() => change((now) => (now.tag.text.trim() ? leaveTag(now) : now))}
          style={styles.box}
        />
        <BigButton
          variant="ghost"
          title="Wand"
          onPress={() => {
            tagBox.current?.focus();
            change((now) => ({ ...now, notice: 'Wand ready — read the tag' }));
          }}
        />
      </View>
      {animal && (
        <View style={styles.animal}>
          <TagNo tag={animal.tag} size="l" />
          <Small>{[animal.breed, animal.sex].filter(Boolean).join(' · ')}</Small>
        </View>
      )}
      {choices.map((choice) => (
        <BigButton
          key={choice.id}
          variant="ghost"
          far
          title={choice.tag}
          onPress={() => change((now) => select(now, choice))}
        />
      ))}
      <Live>
        {!!notice && <Body style={[styles.notice, notice.includes("isn't") && styles.warning]}>{notice}</Body>}
      </Live>
      <Label>Weight</Label>
      <View style={styles.line}>
        <TextBox
          ref={kilosBox as TextInputProps['ref']}
          aria-label="Weight"
          placeholder="kg"
          keyboardType="decimal-pad"
          returnKeyType="done"
          blurOnSubmit={false} // the wand's Return would take the focus away
          value={kilos.text}
          onChangeText={(text) => change((now) => typeKilos(now, text, Date.now()))}
          onSubmitEditing={returnInKilos}
          style={styles.box}
        />
        <BigButton title="Add" onPress={addWeight} />
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 14 },
  line: { flexDirection: 'row', gap: 10 },
  box: { flex: 1, minWidth: 0 },
  animal: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 12 },
  notice: { color: colors.flint },
  warning: { color: colors.twine },
});
