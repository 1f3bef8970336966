import { createContext, useState, type ReactNode } from 'react';
import { StyleSheet, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native';
import { Screen } from '@/ui/kit/Screen';

/** How far the page around a table is scrolled: by steps of so many points, so that tables are drawn anew now and then only. */
export const PageTop = createContext(0);
export const STEP = 1000;

/**
 * A `Screen` for a `RecordTable`, with whatever else the page has above and under it. Of a table of thousands of lines
 * only those in view are drawn, so it must know where the page is: it stands straight in this page, in no box of its own.
 */
export function TablePage({ children }: { children: ReactNode }) {
  const [top, setTop] = useState(0);
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    setTop(Math.floor(nativeEvent.contentOffset.y / STEP) * STEP);
  return (
    <PageTop value={top}>
      <Screen scrollEventThrottle={32} onScroll={follow} style={styles.page}>
        {children}
      </Screen>
    </PageTop>
  );
}

const styles = StyleSheet.create({ page: { gap: 14 } });
