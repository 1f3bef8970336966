import { lazy, Suspense, type ComponentType } from 'react';

/**
 * A view that needs a large package. A browser fetches it when the view is first drawn, and opens the app without it.
 * `load` imports a file whose default is the view, and no other file imports the package.
 */
export function lazyView<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>) {
  const View = lazy(load);
  return function LazyView(props: Props) {
    return (
      <Suspense>
        <View {...props} />
      </Suspense>
    );
  };
}
