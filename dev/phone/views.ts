/** A native view, as the renderer asked for it. */
export type View = {
  tag: number;
  name: string;
  props: Record<string, unknown>;
  children: View[];
  /** What the renderer knows it by when something happens to it. */
  handle: object;
};

type Told = (...sizes: number[]) => void;
type Hear = (handle: object, event: string, payload: object) => void;

const FRAME = { x: 0, y: 0, width: 390, height: 844 };
const INSETS = { top: 24, left: 0, right: 0, bottom: 24 };

/** The native side of React Native's renderer. Nothing is laid out: each view is told the same size, once. */
export function makeViews() {
  let top: View[] = [];
  let hear: Hear = () => {};
  let drawnAt = 0;
  const sized = new Set<number>();

  /** Every view with those it lies in, the outermost first. */
  function* all(views = top, above: View[] = []): Generator<[View, View[]]> {
    for (const view of views) {
      yield [view, above];
      yield* all(view.children, [...above, view]);
    }
  }

  function giveSizes() {
    for (const [{ tag, name, props, handle }] of all()) {
      if (sized.has(tag)) continue;
      sized.add(tag);
      if (name === 'RNCSafeAreaProvider') hear(handle, 'topInsetsChange', { insets: INSETS, frame: FRAME });
      if (props.onLayout) hear(handle, 'topLayout', { layout: FRAME });
    }
  }

  const measure = (_view: View, told: Told) => void setTimeout(told, 0, 0, 0, 390, 100, 0, 0);
  const manager = {
    createNode: (tag: number, name: string, _root: number, props: View['props'], handle: object): View => ({
      tag,
      name,
      props: { ...props },
      children: [],
      handle,
    }),
    cloneNode: (view: View) => ({ ...view }),
    cloneNodeWithNewChildren: (view: View, children: View[] = []) => ({ ...view, children: [...children] }),
    cloneNodeWithNewProps: (view: View, props: View['props']) => ({ ...view, props: { ...view.props, ...props } }),
    cloneNodeWithNewChildrenAndProps: (
      view: View,
      ...[a, b]: [View[], View['props']] | [View['props'], undefined]
    ) => ({
      ...view,
      children: Array.isArray(a) ? [...a] : [],
      props: { ...view.props, ...(b ?? a) },
    }),
    createChildSet: () => [],
    appendChild: (view: View, child: View) => (view.children.push(child), view),
    appendChildToSet: (set: View[], child: View) => void set.push(child),
    completeRoot: (_root: number, set: View[]) => {
      top = set;
      drawnAt = Date.now();
      setTimeout(giveSizes, 0);
    },
    registerEventHandler: (handler: Hear) => void (hear = handler),
    dispatchCommand() {},
    sendAccessibilityEvent() {},
    setIsJSResponder() {},
    measure,
    measureInWindow: measure,
    measureLayout: (view: View, _of: View, _failed: Told, told: Told) => measure(view, told),
    unstable_DefaultEventPriority: 0,
    unstable_DiscreteEventPriority: 1,
    unstable_ContinuousEventPriority: 2,
    unstable_IdleEventPriority: 3,
    unstable_getCurrentEventPriority: () => 0,
  };

  const blamed = new Set<number>();

  /** What a phone ends the app for though a browser draws it, each view's once. */
  const faults = () =>
    [...all()].flatMap(([{ tag, name, props }, above]) => {
      const odd = Object.keys(props).filter((key) => typeof props[key] === 'number' && !Number.isFinite(props[key]));
      const found = odd.map((key) => `${key} of ${name} is ${props[key]}`);
      if (name === 'RCTRawText' && !above.at(-1)?.name.includes('Text')) found.push(`“${props.text}” lies in no text`);
      if (!found.length || blamed.has(tag)) return [];
      blamed.add(tag);
      return found;
    });

  /** A finger goes down on the view, on its way to the last spot, and off again. */
  async function drag({ handle, tag }: View, ...way: [x: number, y: number][]) {
    const finger = ([x, y]: [number, number]) => {
      const touch = { target: tag, identifier: 1, pageX: x, pageY: y, locationX: x, locationY: y, timestamp: 1 };
      return { ...touch, touches: [touch], changedTouches: [touch], targetTouches: [touch] };
    };
    for (const [i, spot] of way.entries()) {
      hear(handle, i ? 'topTouchMove' : 'topTouchStart', finger(spot));
      await new Promise((next) => setTimeout(next, 60));
    }
    hear(handle, 'topTouchEnd', { ...finger(way.at(-1)!), touches: [], targetTouches: [] });
  }
  const press = (view: View) => drag(view, [5, 5]);

  /** What the native side of a view reports. */
  const report = (view: View, event: string, payload = {}) => hear(view.handle, event, payload);

  return { manager, all, faults, press, drag, report, sinceDrawn: () => Date.now() - drawnAt };
}
