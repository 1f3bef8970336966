import { Stack } from 'expo-router';
import { memo } from 'react';

/** The title of a page that is typed in: with `Stack.Screen` alone each letter would have the whole header drawn anew. */
export const HeaderTitle = memo(function HeaderTitle({ children }: { children: string }) {
  return <Stack.Screen options={{ title: children }} />;
});
