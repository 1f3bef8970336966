import { useRef } from 'react';
import {
  useWindowDimensions,
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type ScrollView,
} from 'react-native';

/** How far down the window the head of what opened may stand. */
const LOWEST = 0.65;

/**
 * For a page on which a press opens something further down: on a small phone nothing would seem to happen. `page` goes to
 * the `Screen`, `onLayout` to what opens.
 */
export function useBroughtIntoView() {
  const ref = useRef<ScrollView>(null);
  const offset = useRef(0);
  const { height } = useWindowDimensions();
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    void (offset.current = nativeEvent.contentOffset.y);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const y = nativeEvent.layout.y - height * LOWEST;
    if (y > offset.current) ref.current?.scrollTo({ y });
  };
  return { page: { ref, onScroll, scrollEventThrottle: 50 }, onLayout };
}
