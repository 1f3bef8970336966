import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import { Card } from './Card';
import { Body } from './text';

type Props = {
  title: string;
  open: boolean;
  onToggle: () => void;
  /** Stands inside a card, so it draws none of its own. */
  inner?: boolean;
  children: ReactNode;
};

/** A titled block that opens and closes under its head. While closed, its body isn't there at all. */
export function Section({ title, open, onToggle, inner, children }: Props) {
  const head = (
    <Pressable
      role="button"
      aria-expanded={open}
      hitSlop={6}
      onPress={onToggle}
      style={({ pressed }) => [styles.head, pressed && styles.pressed]}
    >
      <Body style={[styles.title, inner && styles.innerTitle]}>{title}</Body>
      <Body aria-hidden style={styles.sign}>
        {open ? '–' : '+'}
      </Body>
    </Pressable>
  );
  return inner ? (
    <View style={styles.inner}>
      {head}
      {open && <View style={styles.innerBody}>{children}</View>}
    </View>
  ) : (
    <Card style={[styles.card, open && styles.open]}>
      {head}
      {open && <View style={styles.body}>{children}</View>}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { marginBottom: 14, paddingVertical: 16 },
  open: { borderColor: colors.pasture },
  inner: { marginTop: 6, paddingTop: 14, borderTopWidth: 1, borderTopColor: colors.track },
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 32 },
  pressed: { opacity: 0.85 },
  title: { flex: 1, fontWeight: '800', fontSize: 17, color: colors.ink },
  innerTitle: { fontSize: 16 },
  sign: { minWidth: 24, textAlign: 'center', fontWeight: '700', fontSize: 24, color: colors.pasture },
  body: { marginTop: 14 },
  innerBody: { marginTop: 12 },
});
