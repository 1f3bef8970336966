import { useEffect, useState, type ComponentType } from 'react';

/** Milliseconds from one try to the next. */
const PAUSE = 5000;

/**
 * A view that needs a large package. A browser fetches it when the view is first drawn, and opens the app without it.
 * Until it has come nothing is drawn; where it can't be had, as without signal, it is tried again while the view is open.
 * `load` imports a file whose default is the view, and no other file imports the package.
 */
export function lazyView<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>) {
  const here: { view?: ComponentType<Props> } = {};
  return function LazyView(props: Props) {
    const [View, show] = useState(() => here.view);
    useEffect(() => {
      if (here.view) return;
      let timer: ReturnType<typeof setTimeout> | undefined;
      let isOpen = true;
      const fetch = () =>
        void load().then(
          ({ default: found }) => {
            here.view = found;
            if (isOpen) show(() => found);
          },
          () => {
            if (isOpen) timer = setTimeout(fetch, PAUSE);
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
