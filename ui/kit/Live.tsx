import { useNavigation } from 'expo-router';
import { Children, isValidElement, useEffect, useRef, type PropsWithChildren, type ReactNode, type Ref } from 'react';
import { Platform, StyleSheet, View, type ViewProps } from 'react-native';
import { announce } from '@/lib/device/announce';

type Props = Omit<ViewProps, 'role'> & {
  /** It is said as soon as it appears, too: as news, or as an alert, which doesn't wait for what is being said. */
  role?: 'status' | 'alert';
  ref?: Ref<View>;
};

/**
 * Text that a screen reader says whenever it changes. Its words have to stand in it as they are, not in parts that find
 * them out: an iPhone is told what to say. It may stand there empty and takes no room then.
 */
export function Live({ role, style, children, ...rest }: Props) {
  const words = wordsIn(children);
  useVoiceOver(words, !!role);
  return (
    <View
      {...rest}
      role={role}
      aria-live={role === 'alert' ? 'assertive' : 'polite'}
      collapsable={false} // Android leaves out a view that draws nothing of its own, and would say nothing
      style={[style, !words && styles.empty]}
    >
      {children}
    </View>
  );
}

/** A line for each text. */
function wordsIn(node: ReactNode): string {
  const parts = Children.toArray(node);
  const isText = parts.some((part) => !isValidElement(part));
  return parts
    .map((part) => (isValidElement<PropsWithChildren>(part) ? wordsIn(part.props.children) : String(part)))
    .filter(Boolean)
    .join(isText ? '' : '\n');
}

/** For so many ms words have to stand there before they are said: of a count that ticks up, the last. */
const STILL = 500;

/** React Native has no live text on an iPhone. */
function useVoiceOver(words: string, isNews: boolean) {
  const navigation = useNavigation();
  const known = useRef(isNews ? '' : words);
  useEffect(() => {
    if (Platform.OS !== 'ios' || words === known.current) return;
    const timer = setTimeout(() => {
      known.current = words;
      if (words && navigation.isFocused()) void announce(words);
    }, STILL);
    return () => clearTimeout(timer);
  }, [words, navigation]);
}

const styles = StyleSheet.create({ empty: { position: 'absolute' } });
