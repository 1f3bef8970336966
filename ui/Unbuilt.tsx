import type { ReactNode } from 'react';
import { Empty } from './kit/Empty';
import { Screen } from './kit/Screen';

/** Stands for each screen that is still to be built, below what there is of it, so that a search for it lists them. */
export const Unbuilt = ({ children }: { children?: ReactNode }) => (
  <Screen style={{ gap: 14 }}>
    {children}
    <Empty icon="shovel">This screen isn’t built yet.</Empty>
  </Screen>
);
