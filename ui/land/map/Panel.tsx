import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { Chevron } from '@/ui/kit/Chevron';
import { CrossButton } from '@/ui/kit/CrossButton';
import { scrolling } from '@/ui/kit/Frame';
import { Heading } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { atSide } from './overMap';

/** Of the window's height, so that the map stays in sight. */
const MOST = 0.52;

type Props = {
  title: string;
  /** Opens what the panel is about. */
  onTitle?: () => void;
  onClose?: () => void;
  /** It is as high as its content, up to the most that it may be, and then that scrolls. */
  children: ReactNode;
};

/** Rises over the lower part of the map. */
export function Panel({ title, onTitle, onClose, children }: Props) {
  const { height } = useWindowDimensions();
  return (
    <View role="group" aria-label={title} style={[styles.panel, { maxHeight: MOST * height }]}>
      <View style={styles.head}>
        {onTitle ? (
          <Pressable role="button" onPress={onTitle} style={({ pressed }) => [styles.title, pressed && styles.pressed]}>
            <Heading style={styles.name}>{title}</Heading>
            <Chevron />
          </Pressable>
        ) : (
          <View style={styles.title}>
            <Heading style={styles.name}>{title}</Heading>
          </View>
        )}
        {onClose && <CrossButton closes label="Close" onPress={onClose} />}
      </View>
      {children}
    </View>
  );
}

/** A panel's content, unless that is a list. */
export const PanelPage = ({ children }: { children: ReactNode }) => (
  <ScrollView {...scrolling} style={styles.page} contentContainerStyle={styles.inside}>
    {children}
  </ScrollView>
);

const styles = StyleSheet.create({
  panel: {
    ...atSide,
    paddingTop: 4,
    backgroundColor: colors.bg,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: colors.edge,
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
  },
  head: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 20 },
  title: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: touch.min },
  pressed: { opacity: 0.7 },
  name: { flexShrink: 1, minWidth: 0, fontSize: 19 }, // a long word breaks
  page: { flexGrow: 0, flexShrink: 1 },
  inside: { gap: 12, paddingHorizontal: 20, paddingBottom: 16 },
});
