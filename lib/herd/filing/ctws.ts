import { breedName } from '@/lib/herd/breeds';
import { ask } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { cattleWithBlanks, fillBlanksFromBcms, type IncomingAnimal } from '@/lib/store/herd/herdImport';
import { meta, setMeta } from '@/lib/store/meta';

/**
 * The cattle register's own web service, which the service host asks for the farm. The farm's login for it lies with the
 * service host alone: the phone keeps neither the user ID nor the password.
 */

export type CtwsLoginStatus = {
  saved: boolean;
  user: string;
  /** The holding that the login is for. */
  cph: string;
  /** BCMS has answered with it, the last time at `checkedAt`. */
  works: boolean;
  checkedAt: string;
  /** The service host's own link to BCMS is switched on. */
  live: boolean;
  note: string;
};

export type CtwsStatus = { ask: { action: 'ctws_status' }; reply: Partial<CtwsLoginStatus> };
export type CtwsSave = {
  ask: { action: 'ctws_save'; usr: string; pwd: string; cph: string };
  /** `count` is how many cattle BCMS has on the holding. */
  reply: { checked?: boolean; count?: number; live?: boolean; note?: string };
};
export type CtwsForget = { ask: { action: 'ctws_forget' }; reply: object };
export type CtwsLookup = { ask: { action: 'ctws_lookup'; tags: string[] }; reply: { animals?: LookedUp[] } };
type LookedUp = { tag: string; sex?: string; dob?: string; breedCode?: string };

const askBcms = <R extends CtwsStatus | CtwsSave | CtwsForget | CtwsLookup>(body: R['ask']) =>
  ask<R>('/api/gov', body, { seconds: 45 });

/** How the farm's login stands: only an `error` where the service host refused to say, null where it couldn't be asked. */
export async function ctwsStatus(): Promise<(Partial<CtwsLoginStatus> & { error?: string }) | null> {
  try {
    return await askBcms<CtwsStatus>({ action: 'ctws_status' });
  } catch (error) {
    if (!(error instanceof Refused)) return null;
    const { status, reply } = error;
    if (status === 401) return { error: "This phone isn't linked to a farm yet." };
    return { error: reply.error || `Tavrel didn't answer (${status}).` };
  }
}

/** Gives the service host the login to keep and to try; `message` is for the farmer. */
export async function saveCtwsLogin(usr: string, pwd: string, cph: string): Promise<{ ok: boolean; message: string }> {
  try {
    return { ok: true, message: howSaved(await askBcms<CtwsSave>({ action: 'ctws_save', usr, pwd, cph })) };
  } catch (error) {
    const refused = error instanceof Refused && (error.reply.error || `Couldn't save it (${error.status}).`);
    return { ok: false, message: refused || 'No signal. Try again when you have bars.' };
  }
}

function howSaved({ checked, count, live, note }: CtwsSave['reply']) {
  if (checked) return `Saved, and BCMS accepted it — ${count ?? 0} cattle on the holding.`;
  if (live) return `Saved, but BCMS didn't answer just now${note ? ` (${note})` : ''}. It'll try again by itself.`;
  return "Saved. It'll be used as soon as Tavrel's own BCMS link is switched on — nothing more for you to do.";
}

/** Has the service host forget the login, and says whether it did. */
export const forgetCtwsLogin = () =>
  askBcms<CtwsForget>({ action: 'ctws_forget' }).then(
    () => true,
    () => false,
  );

/** Screens ask at every visit; BCMS is asked no more often than this. */
const LOOK_EVERY = 30 * 60_000;

/**
 * Fills what the cattle's records lack from the cattle register's web service, and says how many it changed. `force`
 * asks though it was asked a moment ago.
 */
export async function fillFromBcmsLive(force = false): Promise<number> {
  const tags = await cattleWithBlanks();
  if (!tags.length || !(await isTimeToLook(force))) return 0;
  try {
    const { animals } = await askBcms<CtwsLookup>({ action: 'ctws_lookup', tags });
    return Array.isArray(animals) ? await fillBlanksFromBcms(animals.map(incoming)) : 0;
  } catch {
    return 0;
  }
}

/** Notes the time before the look-up, so that one which fails isn't tried again at once either. */
async function isTimeToLook(force: boolean) {
  const since = Date.now() - Date.parse(await meta('ctwsLookedAt'));
  if (!force && since >= 0 && since < LOOK_EVERY) return false;
  await setMeta('ctwsLookedAt', new Date().toISOString()).catch(() => {});
  return true;
}

const incoming = ({ tag, sex, dob, breedCode }: LookedUp): IncomingAnimal => ({
  tag: String(tag),
  species: 'cattle',
  sex: sex === 'male' || sex === 'female' ? sex : null,
  dob: dob ?? null,
  breed: breedCode ? breedName(String(breedCode)) : null,
});
