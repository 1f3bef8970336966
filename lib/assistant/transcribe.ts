import { asTyped } from '@/lib/base/json';
import { SHORTEST_MS } from '@/lib/base/voice';
import { build } from '@/lib/device/build';
import { copyFile, deleteFile, inDocuments } from '@/lib/device/files';
import { Refused, saidBy } from '@/lib/link/failures';
import { askForWords } from '@/lib/link/waiting/voice';
import { save } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';
import { queueVoiceNote } from '@/lib/store/talk/voiceQueue';
import { whileBusy } from './busy';
import { say } from './chat';
import { installed } from './listen';

const NOT_RECORDED = "That didn't record. Tap the mic, say your piece, then tap it again.";
const TOO_QUICK = 'Too quick for me to hear. Tap the mic, talk, then tap it again to stop.';
const UNHEARD = "I couldn't make that out. Try again, or type it.";
const KEPT =
  "No signal out here, so I've kept what you said. It'll turn into words and go in your records next time you've got bars. Carry on.";
const LOST =
  "No signal, and I couldn't hold on to that one. Use the little microphone on your keyboard — that works without a connection.";

/** For a build that can't turn speech into words itself. Only an iPhone has TestFlight. */
const older = () =>
  `This phone has an older Tavrel. ${build.osFamily === 'iOS' ? 'Open TestFlight, install' : 'Install'} the update, then the mic works on the phone itself. Till then, tap the microphone on your keyboard.`;

/**
 * Has the service host turn a recording into words, and gives them. Where there are none the assistant says why. A
 * recording that nobody listened to is kept, and becomes a farm note once there is signal.
 */
export async function transcribe({ uri, ms }: { uri: string | null; ms: number }) {
  if (ms < SHORTEST_MS) await say(TOO_QUICK);
  else if (!uri) await say(NOT_RECORDED);
  else return whileBusy(() => wordsOf(uri));
  return '';
}

async function wordsOf(uri: string) {
  const farm = await meta('farmCode');
  const heard = await hear(uri).catch(() => null);
  if (!heard) await keep(uri, farm);
  else if (!heard.words) await say(heard.error || UNHEARD);
  return heard?.words ?? '';
}

/** What the service host understood, or says instead. It fails where the recording wasn't listened to. */
async function hear(uri: string) {
  try {
    const { text, error } = await askForWords(uri);
    return { words: asTyped(text), error: asTyped(error) };
  } catch (error) {
    if (!(error instanceof Refused) || !isReply(error)) throw error;
    return { words: '', error: installed() ? saidBy(error) : older() };
  }
}

/** A machine in between refuses without words; a phone that isn't known, or asks too often, can be heard later. */
const isReply = (refusal: Refused) => saidBy(refusal) !== '' && ![401, 429].includes(refusal.status);

async function keep(uri: string, farm: string) {
  const address = inDocuments(`voice-${Date.now()}.m4a`);
  try {
    await copyFile(uri, address);
    await save(async (db) => {
      // A phone that got its first farm code is still on the same farm.
      if (farm && (await meta('farmCode', db)) !== farm)
        throw new Error('The phone has left the farm that it was about');
      await queueVoiceNote(address, db);
      await say(KEPT, db);
    });
  } catch {
    await deleteFile(address).catch(() => {}); // nobody would find it again
    await say(LOST);
  }
}
