import { useRef, type ReactNode } from 'react';
import { Modal, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import { pageWide, scrolling, useInsets, useKeyboardRoom } from './Frame';
import { Body } from './text';
import { useSettling } from './useSettling';

type Props = {
  title: string;
  open: boolean;
  /** The farmer pressed beside the sheet, or Back. */
  onClose: () => void;
  /** What stands in it may be longer than the screen. */
  scrolls?: boolean;
  children: ReactNode;
};

/** Slides up over the lower part of the screen, for one question or a closer look. */
export function Sheet({ title, open, onClose, scrolls, children }: Props) {
  const { bottom } = useInsets();
  const dim = useRef<View>(null);
  const keyboard = useKeyboardRoom(dim);
  const settling = useSettling(open); // or the second of two quick taps would answer it, or close it
  const room = { paddingBottom: Math.max(36, bottom + 8) };
  const content = (
    <>
      <Body role="heading" style={styles.title}>
        {title}
      </Body>
      {children}
    </>
  );
  return (
    <Modal transparent visible={open} animationType="slide" onRequestClose={onClose} aria-label={title}>
      <View ref={dim} style={[styles.dim, { paddingBottom: keyboard }, settling]}>
        {scrolls ? (
          <ScrollView {...scrolling} style={[styles.sheet, styles.tall]} contentContainerStyle={[styles.inside, room]}>
            {content}
          </ScrollView>
        ) : (
          <View style={[styles.sheet, styles.inside, room]}>{content}</View>
        )}
        <Pressable role="button" aria-label="Close" onPress={onClose} style={styles.outside} />
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  // From the bottom up: a screen reader and the Tab key come to what is in the sheet first.
  dim: { flex: 1, flexDirection: 'column-reverse', backgroundColor: 'rgba(14,18,7,0.45)' },
  outside: { flex: 1, minHeight: 60 },
  sheet: {
    ...pageWide,
    backgroundColor: colors.bg,
    borderWidth: 1,
    borderColor: colors.edge,
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
  },
  tall: { flexGrow: 0, flexShrink: 1 },
  inside: { padding: 20 },
  title: { fontSize: 17, fontWeight: '800', color: colors.ink, marginBottom: 6 },
});
