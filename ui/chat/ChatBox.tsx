import { useLayoutEffect, useRef, type ComponentRef } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';
import { showEnd } from '@/lib/device/showEnd';
import { TextInput } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

type Props = { label: string; value: string; onChangeText: (text: string) => void };

/** The box that a message is typed in. Of words that come to it in another way, as said ones do, it shows the last. */
export function ChatBox({ label, value, onChangeText }: Props) {
  const box = useRef<ComponentRef<typeof TextInput>>(null);
  const typed = useRef('');
  useLayoutEffect(() => {
    if (value !== typed.current && box.current) showEnd(box.current, value);
  }, [value]);
  const type = (text: string) => {
    typed.current = text;
    onChangeText(text);
  };
  return (
    <TextInput
      ref={box}
      multiline
      aria-label={label}
      placeholder={label}
      value={value}
      onChangeText={type}
      style={[styles.box, growing]}
    />
  );
}

// On the phone the box grows with its text by itself; a browser has to be told.
const growing = { fieldSizing: 'content' } as unknown as TextStyle;

const styles = StyleSheet.create({
  box: {
    flex: 1,
    minHeight: touch.min,
    maxHeight: 140,
    paddingHorizontal: 16,
    paddingVertical: 15,
    fontSize: 17,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.min / 2,
  },
});
