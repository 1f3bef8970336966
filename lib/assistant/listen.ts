import { pack } from '@/lib/base/regions';
import { onBackground } from '@/lib/device/appState';
import { isOffline } from '@/lib/device/network';
import type { NoRecorder } from '@/lib/device/recorder';
import {
  isAvailable,
  isInstalled,
  knowsLocale,
  mayRecognise,
  recognise,
  type Hear,
  type Recogniser,
} from '@/lib/device/speech';
import { atMost } from '@/lib/link/atMost';

/** Words that a recogniser takes for others unless it is told of them. */
export const FARM_WORDS = [
  ...['tup', 'tupping', 'tupped', 'raddle', 'ewe', 'ewes', 'gimmer', 'gimmers', 'hogg', 'hoggs', 'shearling', 'theave'],
  ...['heifer', 'heifers', 'stirk', 'stirks', 'stores', 'finishers', 'suckler', 'bulling', 'served', 'scanned'],
  ...['in calf', 'empty', 'wormer', 'drench', 'bolus', 'pour-on', 'fluke', 'withdrawal', 'batch number', 'standstill'],
  ...['silage', 'haylage', 'slurry', 'muck', 'topping', 'reseed', 'paddock', 'ley', 'TB test', 'passport'],
];
/** How many of them a recogniser takes. */
const MOST = 100;
/** How long it may take to begin, and to end, in seconds. */
const PATIENCE = 2.5;

type Options = {
  /** The farm's own words, such as the names of its fields. */
  hints?: readonly string[];
  /** Whether the farmer still waits for it once the phone has got ready. */
  isWanted?: () => boolean;
  /** All that was understood so far. */
  onWords: (words: string) => void;
  /** How loud it is, from 0 to 1. */
  onLevel: (level: number) => void;
  onError: (code: string) => void;
};

export type Listening = {
  /** Settles once the phone listens no longer, also when it ended that by itself. */
  ended: Promise<void>;
  /** Ends it and gives what was understood. */
  stop: () => Promise<string>;
  /** Ends it, and no more is heard of it. */
  cancel: () => void;
};

/** Whether this build can recognise speech at all. */
export const installed = isInstalled;

/** Whether speech can be recognised now; else it can still be recorded. */
export function available() {
  try {
    return isAvailable();
  } catch {
    return false;
  }
}

/** Whether the phone understands the farm's language by itself, without signal. */
export const onDevice = async () => !!(await atMost(1, knowsLocale(pack().formats.speechLocale)).catch(() => false));

/** What was understood so far: final words stay, and what comes next takes the place of the others. */
function newText() {
  let said = '';
  let saying = '';
  const get = () => `${said} ${saying}`.replace(/\s+/g, ' ').trim();
  return {
    get,
    put(heard: string, isFinal: boolean) {
      // Android may call an empty text final though it understood something.
      if (isFinal) [said, saying] = [`${said} ${heard || saying}`, ''];
      else saying = heard;
      return get();
    },
  };
}

/** All talks share the phone's one recogniser: what it tells late of the last one would be taken for the next one's. */
let lastEnded: Promise<void> = Promise.resolve();

/**
 * Turns what the farmer says into words while they talk. It ends as well when the phone ends it, after a pause or an error,
 * and when the app is left: nobody is listened to unseen.
 */
export async function listen(options: Options): Promise<Listening | NoRecorder> {
  const { hints = [], isWanted, onWords, onLevel, onError } = options;
  if (!installed()) return 'failed';
  if (!(await mayRecognise().catch(() => false))) return 'denied';
  const isOnDevice = await onDevice();
  if (!isOnDevice && (await isOffline())) return 'failed'; // or all that is said would be lost
  await atMost(PATIENCE + 1, lastEnded);
  if (isWanted?.() === false) return 'failed';
  const { speechLocale: locale, speechWords } = pack().formats;
  const words = [...FARM_WORDS, ...speechWords, ...hints].slice(0, MOST);

  const text = newText();
  let isOver = false;
  const hear: Hear = {
    onResult: (heard, isFinal) => isOver || onWords(text.put(heard, isFinal)),
    onVolume: (volume) => isOver || onLevel(Math.min(1, Math.max(0, (volume + 0.5) / 8)) ** 1.3),
    onError: (code) => isOver || code === 'aborted' || onError(code),
  };
  let recogniser: Recogniser;
  try {
    recogniser = recognise({ locale, words, isOnDevice }, hear);
  } catch {
    return 'failed';
  }
  const { begun, ended } = recogniser;
  lastEnded = ended;

  const close = () => {
    isOver = true;
    forgetLeaving();
  };
  void ended.then(close);
  const cancel = () => {
    if (!isOver) recogniser.abort();
    close();
  };
  const finish = async () => {
    if (!isOver) {
      recogniser.stop();
      await atMost(PATIENCE, ended);
      cancel(); // one that doesn't say that it has ended may still listen
    }
    return text.get();
  };
  let finishing: Promise<string> | undefined; // an iPhone that is told twice to end forgets the last words
  const stop = () => (finishing ??= finish());
  const forgetLeaving = onBackground(() => void stop());

  if (await atMost(PATIENCE, begun)) return { ended, stop, cancel };
  cancel();
  return 'failed';
}
