import { useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { ChatListProps } from './ChatList';
import { pageWide, scrolling } from './Frame';

/** Messages that are drawn at a time. */
const SOME = 12;

/**
 * A conversation, in the page as it is read: screen readers and the Tab key go by that. The browser measures where it is
 * scrolled to from its end, so older messages are drawn above it as they are scrolled to, and move nothing.
 */
export function ChatList<Item>({
  data,
  keyExtractor,
  renderItem,
  header,
  onContentSizeChange,
  ref,
}: ChatListProps<Item>) {
  const scroll = useRef<ScrollView>(null);
  const newest = useRef<View>(null);
  const [older, setOlder] = useState(data.length - SOME);
  const undrawn = Math.max(0, Math.min(older, data.length - SOME)); // a new chat is shorter

  const page = () => scroll.current?.getScrollableNode() as HTMLElement;
  useImperativeHandle(ref, () => ({
    toEnd: () => page().scrollTo({ top: 0, behavior: 'smooth' }),
    toNewest() {
      const message = newest.current as unknown as HTMLElement | null;
      if (message) page().scrollTop += message.getBoundingClientRect().top - page().getBoundingClientRect().top;
    },
  }));

  /** Keeps another screenful drawn above what is in sight. */
  const drawOlder = () => {
    const { scrollHeight, clientHeight, scrollTop } = page();
    if (undrawn && scrollHeight + scrollTop < 2 * clientHeight) setOlder(undrawn - SOME);
  };

  return (
    <ScrollView
      {...scrolling}
      ref={scroll}
      tabIndex={0} // the arrow keys need a place to be
      scrollEventThrottle={16}
      onScroll={drawOlder}
      onContentSizeChange={() => {
        drawOlder();
        onContentSizeChange?.();
      }}
      style={styles.fromEnd}
      contentContainerStyle={styles.talk}
    >
      {!undrawn && header}
      {data
        .slice(0, data.length - undrawn)
        .map((item, i) => (
          <View key={keyExtractor(item)} ref={i ? null : newest}>
            {renderItem({ item })}
          </View>
        ))
        .reverse()}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  fromEnd: { flexDirection: 'column-reverse' },
  talk: { ...pageWide, flexGrow: 1, paddingHorizontal: 20, paddingVertical: 10 },
});
