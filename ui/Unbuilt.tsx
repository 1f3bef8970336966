import { Empty } from './kit/Empty';
import { Screen } from './kit/Screen';

/** Stands for each screen that is still to be built, so that a search for it lists them. */
export const Unbuilt = () => (
  <Screen>
    <Empty icon="shovel">This screen isn’t built yet.</Empty>
  </Screen>
);
