import { useEffect, useState, type ComponentType } from 'react';

/** Milliseconds from one try to the next. */
const PAUSE = 5000;

const loads: (() => Promise<unknown>)[] = [];

/** Fetches the views that nothing has drawn yet, for when there is no signal. */
export const fetchViews = async () => {
  for (const load of loads) await load().catch(() => {});
};

/**
 * A view that needs a large package. A browser fetches it when the view is first drawn, and opens the app without it.
 * `load` imports a file whose default is the view, and no other file imports the package. Without signal the view comes once
 * there is some. Where the server has it no more the screen falls over and offers to try again; one that `canWait` stands
 * without the view.
 * React's own `lazy` would hide the whole screen while it fetches, and never try again.
 */
export function lazyView<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  { canWait = false } = {},
) {
  loads.push(load);
  const here: { view?: ComponentType<Props> } = {};
  return function LazyView(props: Props) {
    const [View, show] = useState(() => here.view);
    useEffect(() => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      let isOpen = true;
      const fetch = () =>
        void load().then(
          ({ default: found }) => {
            here.view = found;
            if (isOpen) show(() => found);
          },
          (error) => {
            if (isOpen && canWait) timer = setTimeout(fetch, PAUSE);
            else if (isOpen) show(() => fall(error));
          },
        );
      fetch();
      return () => {
        isOpen = false;
        clearTimeout(timer);
      };
    }, []);
    return View ? <View {...props} /> : null;
  };
}

/** Thrown while the screen draws, so that it falls over. */
function fall(error: unknown): never {
  throw error;
}
