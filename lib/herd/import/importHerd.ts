import { fmtCount } from '@/lib/base/format';
import type { Words } from '@/lib/device/dialogs';
import { ask } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { hearOfOthers } from '@/lib/link/sync/sync';
import { fillBlanksFromBcms, type IncomingAnimal } from '@/lib/store/herd/herdImport';
import { markHerdChecked } from '@/lib/store/herd/reports';
import { plainRow } from '@/lib/store/pulled';
import { bcmsChanges, listChanges, type ListChanges } from './bcmsChanges';
import { isComplete, looksLikeChd, parseChd, type ChdHerdFile } from './herdFile';

/** A herd list from outside, as it compares with the register. */
export type ComparedList = ListChanges & {
  /** What was read. */
  about: string;
};

/**
 * Compares a list in the form of BCMS's herd file, which needs no signal; null for any other text. `morning` is given for
 * the list that the service host fetched.
 */
export async function readHerdFile(text: string, morning?: { takenAt?: string }): Promise<ComparedList | null> {
  const list = looksLikeChd(text) ? parseChd(text) : null;
  if (!list?.animals.length) return null;
  await hearOfOthers();
  const filled = await fillBlanksFromBcms(list.animals).catch(() => 0);
  const changes = await bcmsChanges(list, morning?.takenAt);
  await markHerdChecked();
  return { ...changes, about: aboutFile(list, !!morning) + aboutBlanks(filled) };
}

function aboutFile(list: ChdHerdFile, isMorning: boolean) {
  const cattle = `${list.animals.length} cattle`;
  if (isMorning) return `BCMS's own list of your holding, fetched this morning — ${cattle}.`;
  const day = list.exportedOn ? ` (${list.exportedOn})` : '';
  const count = isComplete(list) ? ', and the count matches their own total' : '';
  return `Read your BCMS herd export${day} — ${cattle}${count}.`;
}

const aboutBlanks = (filled: number) =>
  filled ? ` Filled in missing details (breed, sex, date of birth, dam) for ${filled} from it.` : '';

export type FindAnimals = { ask: { text: string }; reply: { animals?: IncomingAnimal[] } };

/** Has the service host find the animals in a text of any form, or says what the farmer is told. Null once `signal` tells that nobody waits for them. */
export async function findAnimals(
  text: string,
  signal?: AbortSignal,
): Promise<{ animals: IncomingAnimal[] } | { problem: Words } | null> {
  try {
    const reply = await ask<FindAnimals>('/api/herd-import', { text }, { seconds: 100, signal });
    const animals = Array.isArray(reply.animals) ? reply.animals.flatMap(incoming) : [];
    if (!animals.length) throw new Refused(200, reply);
    return { animals };
  } catch (error) {
    if (signal?.aborted) return null;
    if (!(error instanceof Refused)) return { problem: ['No signal', 'Try again when you have bars.'] };
    return { problem: ["Couldn't find animals", error.reply.error || 'Check the paste has tag numbers in it.'] };
  }
}

/** None of what was read for us is certain to be what a record may hold. */
function incoming(read: IncomingAnimal): IncomingAnimal[] {
  const animal = plainRow(read);
  if (!animal?.tag) return [];
  const { tag, species, sex } = animal;
  return [
    {
      ...animal,
      tag: String(tag),
      species: species === 'sheep' ? 'sheep' : 'cattle',
      sex: sex === 'male' || sex === 'female' ? sex : null,
    },
  ];
}

export async function compareAnimals(animals: readonly IncomingAnimal[]): Promise<ComparedList> {
  await hearOfOthers();
  return {
    ...(await listChanges(animals)),
    about: `Tovo read your list — ${fmtCount(animals.length, 'animal')} found.`,
  };
}

/** What the list says of an animal, in a line. */
export const incomingLine = ({ species, sex, breed, dob, movedOn }: IncomingAnimal) =>
  [species || 'cattle', sex, breed, dob && `born ${dob}`, movedOn && `arrived ${movedOn}`].filter(Boolean).join(' · ');
