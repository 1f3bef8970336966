import { useImperativeHandle, useRef, useState, type ReactElement, type Ref } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { pageWide, scrolling } from './Frame';

export type Chat = {
  toEnd: () => void;
  /** To the newest message's first line where it's taller than the list, else to the end. */
  toNewest: () => void;
};

export type ChatListProps<Item> = {
  /** The newest first. */
  data: readonly Item[];
  keyExtractor: (item: Item) => string;
  renderItem: (row: { item: Item }) => ReactElement;
  /** Stands above the oldest. */
  header?: ReactElement;
  onContentSizeChange?: () => void;
  /** Looks for news, where the farmer pulls at the newest end. No browser knows the pull. */
  onPull?: () => Promise<unknown>;
  ref?: Ref<Chat>;
};

/**
 * A conversation. The list stands on its head: it begins with the newest message, draws older ones only as they are scrolled
 * to, and what comes in moves nothing that is being read.
 */
export function ChatList<Item>({ header, onPull, ref, ...rest }: ChatListProps<Item>) {
  const list = useRef<FlatList<Item>>(null);
  useImperativeHandle(ref, () => ({
    toEnd: () => list.current?.scrollToOffset({ offset: 0, animated: true }),
    toNewest: () => list.current?.scrollToIndex({ index: 0, viewPosition: 1, animated: false }),
  }));
  const [refreshing, setRefreshing] = useState(false);
  const pull = () => {
    setRefreshing(true);
    void onPull?.().finally(() => setRefreshing(false));
  };
  return (
    <FlatList
      {...scrolling}
      {...rest}
      ref={list}
      inverted
      automaticallyAdjustKeyboardInsets={false}
      initialNumToRender={12}
      maxToRenderPerBatch={5}
      windowSize={7}
      onScrollToIndexFailed={() => {}} // not drawn yet
      {...(onPull && { refreshing, onRefresh: pull })}
      ListFooterComponent={header}
      contentContainerStyle={styles.talk}
    />
  );
}

const styles = StyleSheet.create({
  // A short one begins at the top, which is the end here.
  talk: { ...pageWide, flexGrow: 1, justifyContent: 'flex-end', paddingHorizontal: 20, paddingVertical: 10 },
});
