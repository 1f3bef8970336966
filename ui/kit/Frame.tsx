import { useIsFocused } from 'expo-router';
import { use, useEffect, useRef, useState, type ReactNode, type RefObject } from 'react';
import { Keyboard, Platform, StyleSheet, View, type TextProps } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { colors } from '@/ui/theme';
import { takenOut } from '@/ui/trySave';
import { Slab } from './text';
import { useSettling } from './useSettling';
import { useWatched } from './useWatched';

type Props = {
  title?: ReactNode;
  /** Controls stand at its foot, which the keyboard is to push up. */
  footed?: boolean;
  children: ReactNode;
};

/**
 * What `Screen` and `ListScreen` share: the ground, and the room that the status bar and the keyboard take. A
 * screen with a `title` has no header above it. For a moment after it has come to the front it takes no tap: a double one on
 * what led there, as a form's save, would press whatever lies under it here. So it is after something was taken out of a
 * list, when the next line comes to lie under the thumb.
 */
export function Frame({ title, footed = false, children }: Props) {
  const insets = use(SafeAreaInsetsContext);
  const frame = useRef<View>(null);
  const keyboard = useKeyboardRoom(frame, footed);
  const settling = useSettling(`${useIsFocused()} ${useWatched(takenOut)}`);
  const room = { paddingTop: title && insets ? insets.top : 0, paddingBottom: keyboard };
  return (
    <View ref={frame} style={[styles.frame, room, settling]}>
      {/* Above the keyboard nothing keeps clear of the bar at the phone's foot, which lies under it. */}
      <SafeAreaInsetsContext value={keyboard && insets ? { ...insets, bottom: 0 } : insets}>
        {children}
      </SafeAreaInsetsContext>
    </View>
  );
}

/** On a tablet or a computer the lines stay short enough to read. */
export const pageWide = { width: '100%', maxWidth: 680, alignSelf: 'center' } as const;

/** How the scroll areas of both behave: a tap on a control acts at once though the keyboard is up. */
export const scrolling = { automaticallyAdjustKeyboardInsets: true, keyboardShouldPersistTaps: 'handled' } as const;

export function usePageStyle() {
  const { bottom } = useInsets();
  return [styles.page, { paddingBottom: 40 + bottom }];
}

export const Title = ({ children }: { children?: ReactNode }) =>
  typeof children === 'string' ? (
    <Slab {...first} style={styles.title}>
      {children}
    </Slab>
  ) : (
    children
  );

/** Where there is no header, no other heading stands above it. The level is a browser's alone, and no type knows it. */
const first: TextProps & { 'aria-level': number } = { role: 'heading', 'aria-level': 1 };

const NONE = { top: 0, bottom: 0 };
export const useInsets = () => use(SafeAreaInsetsContext) ?? NONE;

/**
 * Android draws the keyboard over the app, and no scroll view there makes room for it. iOS and browsers do, but iOS covers
 * what stands at a screen's foot.
 */
export function useKeyboardRoom(frame: RefObject<View | null>, footed = false) {
  const [room, setRoom] = useState(0);
  useEffect(() => {
    if (Platform.OS !== 'android' && !footed) return;
    const shown = Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) =>
      frame.current?.measureInWindow((x, y, width, height) =>
        setRoom(Math.max(0, y + height - endCoordinates.screenY)),
      ),
    );
    const hidden = Keyboard.addListener('keyboardDidHide', () => setRoom(0));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, [frame, footed]);
  return room;
}

const styles = StyleSheet.create({
  frame: { flex: 1, backgroundColor: colors.bg },
  page: { ...pageWide, padding: 20 },
  title: { fontSize: 28, marginBottom: 20 },
});
