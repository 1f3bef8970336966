import { watched } from '@/lib/base/watched';
import { onBackground, onForeground } from '@/lib/device/appState';
import { choose } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { onSignal } from '@/lib/device/network';
import { loadRegion, needsAboutYou } from '@/lib/link/farm/aboutYou';
import { autoStartTestFarm } from '@/lib/link/farm/testFarm';
import { flushPendingCrash } from '@/lib/link/phone/crash';
import { registerPush } from '@/lib/link/phone/push';
import { armAutoSync, syncNow } from '@/lib/link/sync/sync';
import { sendWaiting } from '@/lib/link/waiting/sendWaiting';
import { flushVoiceQueue } from '@/lib/link/waiting/voice';
import { pendingPhoto } from '@/lib/money/papers/pendingPhoto';
import { isWorkerPhone, loadRole } from '@/lib/staff/worker';
import { getDb, revision } from '@/lib/store/db';
import { loadAreaUnit } from '@/lib/store/land/areaUnit';
import { rescheduleDeadlineNotifications } from './reminders';

/** What the app shows: nothing while it is `checking`, the about-you form when it must `ask`, and then itself. */
export const launchStep = watched<'checking' | 'ask' | 'done'>('checking');

// A browser draws the root layout anew whenever its Back button is pressed, which is no new launch.
let launched = false;
let welcomed = false;

/** Starts the work of a launch as soon as there is something on the screen. Nothing waits for it. */
export function launch() {
  if (launched) return;
  launched = true;
  void openRecords();
  flushPendingCrash().catch(ignore);
  pendingPhoto().catch(ignore);
  armAutoSync(rescheduleDeadlineNotifications);
  begin();
  onSignal(() => void sendWaiting().catch(ignore));
  onForeground(() => void sendWaiting().catch(ignore));
  onForeground(() => void rescheduleDeadlineNotifications());
  // On a weak signal the run after a save ends long after the phone was put away, and the next notice must know of the save.
  onBackground(() => void rescheduleDeadlineNotifications());
}

function begin() {
  launchStep.set('checking');
  loadAreaUnit().catch(ignore);
  void settleStep();
  void catchUp();
}

/**
 * Screens only say that they couldn't read. The reason may be one that the farmer can mend, as another open tab or a
 * full phone; as soon as the records open after all, the launch begins anew.
 */
async function openRecords() {
  const stop = revision.listen(() => (stop(), begin()));
  while (true) {
    const error = await getDb().then(
      () => null,
      (reason: Error) => reason,
    );
    if (!error) return stop();
    const why = error.message.startsWith('Tavrel') ? error.message : await fullPhone();
    const answer = await choose("Couldn't open your records", why ?? 'Close Tavrel and open it again.', [
      { label: 'Not now', style: 'cancel' },
      'Try again',
    ]);
    if (answer === 'Not now') return;
  }
}

async function settleStep() {
  await loadRole().catch(ignore); // first of all: of a farm that is put away nothing may be drawn
  await loadRegion().catch(ignore); // England's rules stay in force
  const due = await needsAboutYou().catch(() => false);
  launchStep.set(due ? 'ask' : 'done');
}

/** Each step waits for the one before, whether that went well or not. */
async function catchUp() {
  await syncNow().catch(ignore);
  await flushVoiceQueue().catch(ignore);
  await rescheduleDeadlineNotifications();
  await registerPush();
}

/** Once the app itself is shown: a new farm's phone may start a test farm. */
export async function welcome() {
  if (welcomed) return;
  welcomed = true;
  try {
    if (await isWorkerPhone()) return;
  } catch {
    welcomed = false; // the records aren't open; once they are, the launch begins anew
    return;
  }
  await autoStartTestFarm().catch(ignore);
}

/** Without signal or a readable setting the app opens all the same, and the next launch tries again. */
const ignore = () => {};
