import { todayIso } from '@/lib/base/days';
import type { Words } from '@/lib/device/dialogs';
import type { Farm } from '@/lib/link/actions';
import { ask } from '@/lib/link/ask';
import { NotSent, Refused, isRefusedAs } from '@/lib/link/failures';
import { writeFor } from '@/lib/link/writeFor';
import { write } from '@/lib/store/db';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import { nowIso } from '@/lib/store/ids';
import { meta, metasOrNone, setMeta } from '@/lib/store/meta';

/** The form by which a keeper makes us the farm's agent with BCMS. */

/** By this number BCMS know us. */
export const AGENT_ID = process.env.EXPO_PUBLIC_BCMS_AGENT_ID ?? '000000';
export const BCMS_EMAIL = process.env.EXPO_PUBLIC_BCMS_EMAIL ?? 'bcmsenquiries@rpa.gov.uk';

export const EXAMPLE = {
  cph: '12/345/6789',
  name: 'Mr S Thornton',
  address: 'Beck House\nLow Fold\nAskerdale\nKendal LA8 0XX',
};

/** As drawn: the strokes in the units of a pad of that size, from its top left corner. */
type Signature = {
  strokes: readonly (readonly { x: number; y: number }[])[];
  width: number;
  height: number;
};
export type Keeper = { cph: string; name: string; address: string };

export type AgentForm = {
  ask: Farm & {
    action: 'ctsw2';
    cph: string;
    keeper: { name: string; address: string };
    signature: Signature;
    signedAt: string;
  };
  /** `emailed`: BCMS have it already. */
  reply: { emailed?: boolean };
};

/** How far the appointment has come, and the keeper's details as the farm has them. */
export async function readAgency() {
  const [isAgent, sentOn, keeper] = await Promise.all([
    getFilingManagedByUs(),
    meta('agentFormSentAt'),
    metasOrNone(['cph', 'keeperName', 'holdingAddress']),
  ]);
  return { isAgent, sentOn, cph: keeper.cph, name: keeper.keeperName, address: keeper.holdingAddress };
}

/** County, parish and holding, and for some a place on it. */
export const isCph = (text: string) => /^\d{2}\/\d{3}\/\d{4}(\/\d{2})?$/.test(text);

export const trimmed = ({ cph, name, address }: Keeper): Keeper => ({
  cph: cph.trim(),
  name: name.trim(),
  address: address.trim(),
});

/** What keeps the form from going, the first thing of all; null when it can go. */
export function whatItLacks(
  { cph, name, address }: Keeper,
  { strokes }: Signature,
  joinCode: string | null,
): Words | null {
  if (!isCph(cph)) return ['CPH number', `It should look like ${EXAMPLE.cph} — county, parish, holding.`];
  if (!name) return ['Your name', `As BCMS have it — title, initials, surname. ${EXAMPLE.name}, say.`];
  if (!address) return ['Your address', 'The holding address BCMS hold for you, with the postcode.'];
  if (!strokes.length)
    return ['Sign it', 'Sign in the box with your finger. It goes on the form exactly as you draw it.'];
  if (!joinCode)
    return [
      'Back up first',
      'The form is filed against your farm in the cloud. Turn on cloud backup on the More page, then come back.',
    ];
  return null;
}

/** Keeps the details for the farm's other papers too. Gives no notice: they travel with the next exchange of settings. */
export const keepKeeper = ({ cph, name, address }: Keeper) =>
  write(async (db) => {
    await setMeta('cph', cph, db);
    await setMeta('keeperName', name, db);
    await setMeta('holdingAddress', address, db);
  });

/** Sends the signed form. It gives whether it went, and what to tell the keeper. */
export async function sendForm(joinCode: string, { cph, ...keeper }: Keeper, signature: Signature) {
  try {
    const signedAt = nowIso();
    const { emailed } = await ask<AgentForm>('/api/gov', {
      action: 'ctsw2',
      joinCode,
      cph,
      keeper,
      signature,
      signedAt,
    });
    await writeFor(joinCode, (db) => setMeta('agentFormSentAt', todayIso(), db)).catch(() => {}); // it went all the same
    return { sent: true, words: emailed ? WITH_BCMS : FILED };
  } catch (error) {
    return { sent: false, words: whyNotSent(error) };
  }
}

const WITH_BCMS: Words = [
  'Sent to BCMS',
  "Your signed form has gone to BCMS with our agent reference. They link your holding to us — usually a few days. You'll see it change here when they have.",
];
const FILED: Words = ['Signed and filed', 'The signed form is filed. We will send it on to BCMS.'];

function whyNotSent(error: unknown): Words {
  if (isRefusedAs(error, 'not on that farm'))
    return ["Didn't send", 'This phone is not on the farm it says. Sync it first.'];
  if (error instanceof Refused)
    return [
      "Didn't send",
      error.reply.error || `Tavrel didn't take the form (${error.status}). Try again in a minute.`,
    ];
  if (error instanceof NotSent)
    return ["Didn't send", 'Needs signal. Nothing was sent — try again when you have bars.'];
  return [
    'No answer',
    "We don't know whether your form arrived: no answer came back. Send it again when you have bars.",
  ];
}
