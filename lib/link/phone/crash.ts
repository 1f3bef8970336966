import { build } from '@/lib/device/build';
import { onUncaught, onUnhandled } from '@/lib/device/errors';
import { deleteFile, inDocuments, readText, writeText } from '@/lib/device/files';
import { atMost } from '@/lib/link/atMost';
import { call } from '@/lib/link/call';
import { NoAnswer } from '@/lib/link/failures';
import { nowIso } from '@/lib/store/ids';

declare module '@/lib/link/actions' {
  interface SyncActions {
    crash: { ask: CrashReport & ReturnType<typeof context>; reply: object };
  }
}

type Kind = 'js' | 'promise' | 'render';

type CrashReport = {
  message: string;
  stack: string;
  fatal: boolean;
  /** An error that nothing caught, a promise that nobody waited for, or a screen that failed to draw. */
  kind: Kind;
  /** The route that was open. */
  screen: string;
  at: string;
};

/** What the app, the update and the phone are now, not what they were when the report was made. */
const context = () => ({
  app: build.version,
  build: build.number,
  runtime: build.runtime,
  update: build.update ?? 'embedded',
  os: `android ${build.osLevel}`,
  model: build.model,
});

/** A lost signal is no fault of the app. */
const NOISE = /network request failed|aborted|load failed|timed? ?out/i;

/** A fatal report waits here until it has gone: the app may end before. */
const pendingFile = () => inDocuments('crash-pending.json');

let screen = '';
let installed = false;

export const currentScreen = () => screen;
export const setCurrentScreen = (path: string) => void (screen = path);

/** Hears, from now on, every failure that nothing else handles. */
export function installCrashReporting() {
  if (installed) return;
  installed = true;
  // A fatal error ends the app once it is passed on, so the report gets a moment first.
  onUncaught((error, fatal, passOn) => void atMost(1.5, reportCrash(error, 'js', fatal)).then(passOn));
  onUnhandled((why) => void reportCrash(why, 'promise'));
}

/** Tells the service host of a failure. Never fails itself. */
export async function reportCrash(error: unknown, kind: Kind, fatal = false) {
  try {
    const { message, stack } = wordsOf(error);
    if (NOISE.test(message)) return;
    const report: CrashReport = { message, stack, fatal, kind, screen, at: nowIso() };
    if (fatal) await writeText(pendingFile(), JSON.stringify(report)).catch(() => {});
    if ((await send(report)) && fatal) await deleteFile(pendingFile());
  } catch {
    // there is nobody left to tell
  }
}

/** Sends what an earlier run of the app couldn't. */
export async function flushPendingCrash() {
  try {
    const report = JSON.parse(await readText(pendingFile())) as CrashReport;
    const message = `${report.message} (sent on the next launch)`;
    if (await send({ ...report, message })) await deleteFile(pendingFile());
  } catch {
    // none there, or none that reads
  }
}

function wordsOf(error: unknown) {
  const { message, stack } = (error ?? {}) as Partial<Error>;
  return {
    message: String(message ?? error ?? '').slice(0, 500) || 'unknown',
    stack: String(stack ?? '').slice(0, 3000),
  };
}

async function send(report: CrashReport) {
  return call({ action: 'crash', ...report, ...context() }).then(
    () => true,
    (error) => error instanceof NoAnswer && (error.status ?? 500) < 300, // taken, with an answer that doesn't read
  );
}
