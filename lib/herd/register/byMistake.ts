import { pack } from '@/lib/base/regions';
import { spacedTag } from '@/lib/base/tags';
import { Told, type Words } from '@/lib/device/dialogs';
import { readAgency } from '@/lib/herd/filing/agent';
import { BCMS_OFFICE } from '@/lib/herd/filing/bcms';
import { fullName } from '@/lib/herd/tags/untagged';
import { syncNow } from '@/lib/link/sync/sync';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { concernsBcms } from '@/lib/store/herd/reports';
import { LAST_MOVE, lastCameOn, takeBack, type TakenBack } from '@/lib/store/herd/takeBack';
import { meta } from '@/lib/store/meta';

/** An animal that was recorded as dead, moved off or moved on, and wasn't. */

const named = (animal: AnimalRecord) => spacedTag(fullName(animal));

/** What is wrong about where an animal is, by where it is. */
export const NOT_SO = { dead: 'It isn’t dead', moved_off: 'It never left', on_farm: 'It never came' };

/** What is asked before it is taken back. */
export function askedFirst(animal: AnimalRecord): Words {
  const { status } = animal;
  const then =
    status === 'on_farm' ? 'Unless it was here before that, it’s off your farm again.' : 'All else stays as it was.';
  return [`${NOT_SO[status]}?`, `The ${WHAT[status]} of ${named(animal)} comes off your records. ${then}`];
}

const WHAT = { dead: 'death', moved_off: 'move off', on_farm: 'move on' };

/** What the farmer hears after it, and which register has to be told. */
export type StillToDo = { words: Words; register?: string };

/** Takes it back, and gives what is still to do then; null where nothing is. */
export async function takeBackMistake(animal: AnimalRecord): Promise<StillToDo | null> {
  const [{ isAgent, sentOn }, cameOn] = await Promise.all([readAgency(), lastCameOn(animal.id)]);
  const weFile = (isAgent || !!sentOn) && concernsBcms(LAST_MOVE[animal.status], animal);
  if (weFile) await hearFirst();
  const takenBack = await takeBack({ ...animal, cameOn });
  if (!takenBack) return null;
  const hasGone = !weFile || !isAgent || (await syncNow().then(Boolean, () => false));
  return toTell(takenBack, await meta('uploadFile')) ?? (hasGone ? null : NOT_YET_GONE);
}

/**
 * Where we file for the farm, what is to be changed may have gone to BCMS this morning, which the phone learns by a sync
 * alone: without one nothing changes.
 */
const hearFirst = () =>
  syncNow().catch(() => {
    throw new Told('Needs signal', MAY_HAVE_GONE);
  });

const MAY_HAVE_GONE =
  'Tavrel files for you, and this may have gone to BCMS already. Nothing was changed — try again when you have bars.';

const NOT_YET_GONE: StillToDo = {
  words: [
    'Taken back on this phone',
    'The signal went before Tavrel heard of it. Find some today: tomorrow morning it goes to BCMS.',
  ],
};

/** What the cattle register may have wrong now, and how to tell it. `uploaded` are the reports of the last upload file. */
function toTell({ animal, kind, reports }: TakenBack, uploaded: readonly string[]): StillToDo | null {
  if (animal.species === 'sheep') return kind === 'movement_off' ? toTellOfSheep(animal) : null;
  if (!concernsBcms(kind, animal)) return null;
  const { cattleRegister: register } = pack().livestock;
  const became = { death: 'died', movement_off: 'moved off', movement_on: 'came to you' }[kind];
  const what = [
    !reports.length && kind !== 'movement_on' && `The list that took ${named(animal)} off your farm didn’t have it.`,
    reports.some(({ reportedAt }) => reportedAt) && `${register} was told that ${named(animal)} ${became}.`,
    reports.some(({ id, reportedAt }) => !reportedAt && uploaded.includes(id)) &&
      `Your last upload file says that ${named(animal)} ${became}: if you sent it, ${register} has that.`,
    reports.some(({ passportReturnedAt }) => passportReturnedAt) && 'Its passport was posted back: ask for it.',
  ].filter((known) => !!known);
  const how =
    register === 'BCMS' ? `Ring them on ${BCMS_OFFICE}, or put it right on CTS Online.` : 'Put it right there.';
  const title = `Tell ${register} that ${kind === 'movement_on' ? 'it never came' : 'it’s here'}`;
  return what.length ? { words: [title, [...what, how].join(' ')], register } : null;
}

/** A sheep's move is told as it is saved, or by the farmer: no record says whether it was. */
function toTellOfSheep(sheep: AnimalRecord): StillToDo {
  const { sheepRegister: register } = pack().livestock;
  const words = `If ${register} was told that ${named(sheep)} moved off, put it right there.`;
  return { words: [`Does ${register} know that it’s here?`, words], register };
}
