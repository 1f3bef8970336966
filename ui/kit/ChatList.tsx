import { useState, type Ref } from 'react';
import { FlatList, Platform, StyleSheet, type FlatListProps } from 'react-native';
import { pageWide, scrolling } from './Frame';

type Passed = 'keyExtractor' | 'renderItem' | 'onContentSizeChange' | 'onScrollToIndexFailed';
type Props<Item> = Pick<FlatListProps<Item>, Passed> & {
  /** The newest first. */
  data: readonly Item[];
  /** Stands above the oldest. */
  header?: FlatListProps<Item>['ListFooterComponent'];
  /** Looks for news, where the farmer pulls at the newest end. */
  onPull?: () => Promise<unknown>;
  ref?: Ref<FlatList<Item>>;
};

/**
 * A conversation. The list stands on its head: it begins with the newest message, draws older ones only as they are scrolled
 * to, and what comes in moves nothing that is being read.
 */
export function ChatList<Item>({ header, onPull, ...rest }: Props<Item>) {
  const [refreshing, setRefreshing] = useState(false);
  const pull = () => {
    setRefreshing(true);
    void onPull?.().finally(() => setRefreshing(false));
  };
  return (
    <FlatList
      {...scrolling}
      {...rest}
      inverted
      automaticallyAdjustKeyboardInsets={false}
      initialNumToRender={12}
      maxToRenderPerBatch={5}
      windowSize={7}
      // No browser knows the pull, and all of the list would stand on its head there. Its arrow keys need a place to be.
      {...(Platform.OS === 'web' ? { tabIndex: 0 } : onPull && { refreshing, onRefresh: pull })}
      ListFooterComponent={header}
      contentContainerStyle={styles.talk}
    />
  );
}

const styles = StyleSheet.create({
  // A short one begins at the top, which is the end here.
  talk: { ...pageWide, flexGrow: 1, justifyContent: 'flex-end', paddingHorizontal: 20, paddingVertical: 10 },
});
