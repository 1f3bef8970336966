type Hear = (...news: any[]) => void;

/** An object that Expo shares with the native side, which tells it the news. */
export class Emitter {
  heard: Record<string, Set<Hear>> = {};
  addListener(event: string, hear: Hear) {
    (this.heard[event] ??= new Set()).add(hear);
    return { remove: () => this.removeListener(event, hear) };
  }
  removeListener(event: string, hear: Hear) {
    this.heard[event]?.delete(hear);
  }
  removeAllListeners(event: string) {
    delete this.heard[event];
  }
  emit(event: string, ...news: unknown[]) {
    for (const hear of this.heard[event] ?? []) hear(...news);
  }
}

/** A native module that does what `own` says; to all else it answers with `rest`, if at all. */
export function standIn(own: object = {}, rest: (...asked: any[]) => unknown = () => undefined) {
  const known: Record<string | symbol, unknown> = { getConstants: () => ({}), ...own };
  return new Proxy(known, {
    get(_, key) {
      if (key in known || key === 'then' || typeof key === 'symbol') return known[key];
      return (known[key] = /^[A-Z][a-z]/.test(key) ? class extends Emitter {} : rest);
    },
  });
}

const constants = (values: object) => standIn({ getConstants: () => values });

const SCREEN = { width: 390, height: 844, scale: 3, fontScale: 1 };
const PIXELS = { width: 1170, height: 2532, scale: 3, fontScale: 1, densityDpi: 480 };

const noLink = standIn({ getInitialURL: async () => null });
const animated = standIn({
  startAnimatingNode: (_id: number, _node: number, { toValue }: { toValue: number }, ended: (how: object) => void) =>
    void setTimeout(ended, 5, { finished: true, value: toValue }),
});

/** How many points a degree is wide and high on every map, and where its top left corner lies. */
const DEGREE = 10_000;
const [WEST, NORTH] = [-3, 53];
export const onMap = ([lng, lat]: [number, number]): [number, number] => [
  (lng - WEST) * DEGREE,
  (NORTH - lat) * DEGREE,
];

const MODULES: Record<string, object> = {
  PlatformConstants: constants({
    reactNativeVersion: { major: 0, minor: 85, patch: 3 },
    Version: 35,
    osVersion: '18.0',
    interfaceIdiom: 'phone',
  }),
  DeviceInfo: constants({
    Dimensions: { windowPhysicalPixels: PIXELS, screenPhysicalPixels: PIXELS, window: SCREEN, screen: SCREEN },
  }),
  SourceCode: constants({ scriptURL: 'file:///app/index.bundle' }),
  StatusBarManager: constants({ HEIGHT: 24, DEFAULT_BACKGROUND_COLOR: 0 }),
  I18nManager: constants({ isRTL: false, localeIdentifier: 'en_GB' }),
  AppState: standIn({
    getConstants: () => ({ initialAppState: 'active' }),
    getCurrentAppState: (tell: (state: object) => void) => tell({ app_state: 'active' }),
  }),
  Appearance: standIn({ getColorScheme: () => 'light' }),
  DialogManagerAndroid: standIn({
    getConstants: () => ({ buttonClicked: 'buttonClicked', dismissed: 'dismissed', buttonPositive: -1 }),
    // The last button is pressed, as soon as a press can't be one that was meant for what lay under the dialog.
    showAlert: (_shown: object, _failed: () => void, press: (what: string, button: number) => void) =>
      void setTimeout(press, 1000, 'buttonClicked', -1),
  }),
  IntentAndroid: noLink,
  LinkingManager: noLink,
  NativeAnimatedModule: animated,
  NativeAnimatedTurboModule: animated,
  NativeReactNativeFeatureFlagsCxx: standIn({}, () => false),
  NativeMicrotasksCxx: standIn({ queueMicrotask }),
  NativeDOMCxx: standIn({
    measureInWindow: (_view: object, tell: (...sizes: number[]) => void) => tell(0, 0, SCREEN.width, SCREEN.height),
  }),
  RNMBXModule: standIn({ setAccessToken: async (token: string) => token }),
  RNMBXMapViewModule: standIn({
    getPointInView: async (_map: object, point: [number, number]) => ({ pointInView: onMap(point) }),
    getCoordinateFromView: async (_map: object, [x, y]: [number, number]) => ({
      coordinateFromView: [x / DEGREE + WEST, NORTH - y / DEGREE],
    }),
  }),
};

/** What a phone of that kind doesn't have, what none has once the app is released, and what package.json leaves out. */
const MISSING = {
  android: ['AlertManager', 'LinkingManager'],
  ios: ['IntentAndroid', 'DialogManagerAndroid'],
  released: [
    'EXDevLauncher',
    'ExpoGo',
    'DevSettings',
    'LogBox',
    'RedBox',
    'NativePerformanceCxx',
    'NativeUnimoduleProxy',
  ],
  unlinked: ['RNGestureHandlerModule', 'ReanimatedModule', 'WorkletsModule'],
};

export type Os = 'android' | 'ios';

/** React Native's own native modules, by name. */
export function nativeModule(os: Os, name: string) {
  const { released, unlinked } = MISSING;
  if ([...MISSING[os], ...released, ...unlinked].includes(name)) return null;
  return (MODULES[name] ??= standIn());
}
