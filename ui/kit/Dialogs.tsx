import { useState } from 'react';
import { KeyboardAvoidingView, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { drawnDialogs, SLIP, type Drawn } from '@/lib/device/drawnDialogs';
import { colors, radius, touch } from '@/ui/theme';
import { DialogFrame } from './DialogFrame';
import { Body, Heading, Text } from './text';
import { TextBox } from './TextBox';
import { useAfter } from './useAfter';
import { useWatched } from './useWatched';

/** Draws the questions that the platform's own dialog can't show. It stands once, beside the whole app. */
export function Dialogs() {
  const [question] = useWatched(drawnDialogs);
  // Each question begins with its own text, so the box must not outlive it.
  return question ? <Dialog key={question.id} {...question} /> : null;
}

function Dialog({ title, message, buttons, text, isNumber, answer }: Drawn) {
  const [typed, type] = useState(text ?? '');
  const meant = useAfter(SLIP);
  const press = (pressed: string) => answer({ pressed, text: typed });
  const wayOut = buttons.find(({ style }) => style === 'cancel')?.label;
  const goOn = buttons.find(({ style }) => !style)?.label;
  return (
    <DialogFrame title={title} onBack={() => wayOut && press(wayOut)}>
      <KeyboardAvoidingView behavior="padding" style={[styles.ground, !meant && styles.untouched]}>
        <ScrollView style={styles.card} contentContainerStyle={styles.inside} keyboardShouldPersistTaps="handled">
          <Heading style={styles.title}>{title}</Heading>
          {message ? <Body>{message}</Body> : null}
          {text === undefined ? null : (
            <TextBox
              autoFocus
              accessibilityLabel={title}
              keyboardType={isNumber ? 'decimal-pad' : undefined}
              value={typed}
              onChangeText={type}
              onSubmitEditing={() => goOn && press(goOn)}
              style={styles.box}
            />
          )}
          <View style={styles.buttons}>
            {buttons.map(({ label, style }) => (
              <Pressable
                key={label}
                role="button"
                onPress={() => meant && press(label)}
                style={({ pressed }) => [styles.button, pressed && styles.pressed]}
              >
                <Text style={[styles.label, style === 'destructive' && styles.destructive]}>{label}</Text>
              </Pressable>
            ))}
          </View>
        </ScrollView>
      </KeyboardAvoidingView>
    </DialogFrame>
  );
}

const styles = StyleSheet.create({
  untouched: { pointerEvents: 'none' },
  ground: { flex: 1, justifyContent: 'center', alignItems: 'center', padding: 24, backgroundColor: '#11111180' },
  card: { flexGrow: 0, width: '100%', maxWidth: 380, backgroundColor: colors.surface, borderRadius: radius.card },
  inside: { padding: 20 },
  title: { fontSize: 19, marginBottom: 6 },
  box: { marginTop: 14, backgroundColor: colors.well },
  buttons: { gap: 10, marginTop: 18 },
  button: {
    minHeight: touch.min,
    paddingHorizontal: 14,
    paddingVertical: 8,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  pressed: { opacity: 0.85 },
  label: { fontWeight: '700', fontSize: 16, textAlign: 'center' },
  destructive: { color: colors.stop },
});
