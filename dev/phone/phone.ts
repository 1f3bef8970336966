import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createContext, runInContext } from 'node:vm';
import { expoModules } from './expo';
import { phoneFetch } from './fetch';
import { deviceLinks } from './links';
import { nativeModule, type Os } from './native';
import { screenReader } from './screenReader';
import { makeViews } from './views';

const HERMES_LACKS = [
  'WebAssembly',
  'SharedArrayBuffer',
  'Atomics',
  'Map.groupBy',
  'Object.groupBy',
  'Array.fromAsync',
];

/** The bundle that `npm run build` left. */
function codeOf(os: Os) {
  const folder = join('dist', os, '_expo/static/js', os);
  if (!existsSync(folder)) throw new Error('Build the app first: npm run build android ios');
  return readFileSync(join(folder, readdirSync(folder)[0]!), 'utf8');
}

/**
 * A phone's own bundle at work in Node: React Native's real renderer and Expo's real JavaScript, with stand-ins for the
 * native side. Its requests go to `host`. With the `closed` home of another it is that phone, started without a screen.
 */
export function startPhone(os: Os, host: string, closed?: string) {
  const home = closed ?? mkdtempSync(join(tmpdir(), 'tavrel-phone-'));
  const errors: string[] = [];
  const views = makeViews();
  const callable: Record<string, () => any> = {};
  const phone = {
    /** No timer waits longer than this many milliseconds: a request's time limit is minutes. */
    patience: Infinity,
    /** Answers to requests that hold this text are cut off half-way. */
    cut: '',
    /** The phone has ended the app: its code waits for ever. */
    ended: false,
  };
  const isCut = (asked: string) => !!phone.cut && asked.includes(phone.cut);
  const { expo, categories, printed, ear, runTask } = expoModules(os, home, phoneFetch(os, host, isCut));
  const links = deviceLinks((event, news) => callable.RCTDeviceEventEmitter!().emit(event, news));
  const { said, modules } = screenReader(os);
  const module = (name: string) => modules[name] ?? links[name] ?? nativeModule(os, name);
  const context = createContext({
    expo,
    nativeFabricUIManager: views.manager,
    nativeLoggingHook: (text: string, level: number) => void (level > 2 && errors.push(text)),
    nativePerformanceNow: () => performance.now(),
    __turboModuleProxy: module,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => (typeof name === 'symbol' ? undefined : module(name)) }),
    __nativeComponentRegistry__hasComponent: () => true,
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    RN$Bridgeless: true,
    RN$registerCallableModule: (name: string, get: () => unknown) => void (callable[name] = get),
    HermesInternal: {
      getRuntimeProperties: () => ({}),
      hasPromise: () => true,
      useEngineQueue: () => true,
      hasMicrotasks: () => true,
      enablePromiseRejectionTracker() {},
    },
    setTimeout: (work: (...given: unknown[]) => void, ms = 0, ...given: unknown[]) =>
      setTimeout(() => phone.ended || work(...given), Math.min(ms, phone.patience)),
    clearTimeout,
    setInterval,
    clearInterval,
    setImmediate,
    clearImmediate,
    queueMicrotask,
    requestAnimationFrame: (draw: (at: number) => void) => setTimeout(() => draw(performance.now()), 8),
    cancelAnimationFrame: clearTimeout,
    requestIdleCallback: (work: (rest: object) => void) => setTimeout(work, 1, { timeRemaining: () => 50 }),
    cancelIdleCallback: clearTimeout,
    atob,
    btoa,
    TextEncoder,
  });
  runInContext('var global = globalThis, window = globalThis, self = globalThis;', context);
  runInContext(HERMES_LACKS.map((name) => `delete ${name};`).join(''), context);
  runInContext(codeOf(os), context, { filename: 'app.js' });
  if (!closed) callable.AppRegistry!().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true });

  const words = () =>
    [...views.all()].flatMap(([{ name, props }]) => (name === 'RCTRawText' ? [String(props.text)] : []));
  return Object.assign(phone, {
    home,
    errors,
    categories,
    printed,
    ear,
    said,
    runTask,
    views: () => [...views.all()].map(([view]) => view),
    faults: views.faults,
    drag: views.drag,
    sinceDrawn: views.sinceDrawn,
    words,
    /** Opens an address, as a link from outside does. */
    open: (path: string) => callable.RCTDeviceEventEmitter!().emit('url', { url: `tavrel://${path}` }),
    async press(text: string) {
      const found = [...views.all()]
        .filter(([{ props }]) => props.text === text || props.accessibilityLabel === text)
        .at(-1);
      if (!found) throw new Error(`Nothing says “${text}” among: ${words().join(' · ')}`);
      const [view, above] = found;
      await views.press(view.name === 'RCTRawText' ? above.at(-1)! : view);
    },
    /** Types into the box with that label. */
    type(label: string, text: string) {
      const box = [...views.all()]
        .map(([view]) => view)
        .findLast(({ name, props }) => /TextInput/.test(name) && props.accessibilityLabel === label);
      if (!box) throw new Error(`No box “${label}” among: ${words().join(' · ')}`);
      views.report(box, 'topChange', { text });
    },
    /** Another app comes to the front, or this one does again. */
    toState: (state: 'background' | 'active') =>
      callable.RCTDeviceEventEmitter!().emit('appStateDidChange', { app_state: state }),
    /** The keyboard comes up, over all that lies below there. */
    keyboardAt: (screenY: number) =>
      callable.RCTDeviceEventEmitter!().emit('keyboardDidShow', { endCoordinates: { screenY } }),
    /** Android's Back button, or a swipe or the header's arrow of an iPhone, which a screen may have held back. */
    back() {
      if (os === 'android') return callable.RCTDeviceEventEmitter!().emit('hardwareBackPress');
      const [screen] = [...views.all()].filter(([{ props }]) => props.screenId).at(-1)!;
      if (screen.props.preventNativeDismiss) views.report(screen, 'topNativeDismissCancelled', { dismissCount: 1 });
      else views.report(screen, 'topDismissed', { dismissCount: 1 });
    },
    stop: () => rmSync(home, { recursive: true, force: true }),
  });
}
