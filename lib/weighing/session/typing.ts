import { sameTag } from '@/lib/base/compareTags';
import { readNumber } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import { keyIn, keysIn, tagBox } from '@/lib/herd/tags/tagBox';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import { whoIsNext, whoseWeight } from './fromScales';
import { add, find, isWeight, readTag, select, type Session } from './session';

/** What is typed into a weigh session's two boxes, by the farmer or by the wand. */

/** A key in the tag box, given the whole text that it holds now. A whole tag, as the wand types it, is looked for at once. */
export function typeTag(session: Session, text: string, at: number): Session {
  const tag = keyIn(session.tag, text, at);
  if (sameTag(session.animal?.tag, tag.text)) return { ...session, tag };
  const typed = { ...session, tag, animal: null };
  const read = wholeTag(tag.text);
  return read ? { ...find(typed, read), returnDue: true } : typed;
}

const wholeTag = (text: string) => (hasDigits(text, 12) ? tagsFromWand(text).at(-1) : undefined);
const hasDigits = (text: string, count: number) => new RegExp(`\\d{${count}}`).test(text.replace(/\s/g, ''));

/** The tag box was left: what it holds is looked for, unless it was found already. */
export const leaveTag = (session: Session) => (session.animal ? session : find(session, session.tag.text));

export const returnInTag = (session: Session): Session => ({ ...leaveTag(session), returnDue: false });

/** A key in the kilos box. The wand types into whichever box it finds, so a tag that is read here is looked for too. */
export function typeKilos(session: Session, text: string, at: number): Session {
  const { before, keys } = keysIn(session.kilos, text, at);
  const read = wholeTag(keys);
  if (!read) return { ...session, kilos: { text, before, at }, kilosOf: session.animal ?? session.kilosOf };
  return { ...readTag({ ...session, kilos: tagBox(before) }, read), returnDue: true };
}

/** The wand's Return may come when the next box has the focus already; there it adds nothing. */
export const isWandsReturn = ({ kilos, returnDue }: Session) => returnDue && !kilos.text;

/** Part of a tag number is no weight: "826 349217100128" isn't 826 kg. */
const kilosIn = (text: string) => (hasDigits(text, 5) ? null : readNumber(text));

/** What keeps the typed weight from being added. */
export const missing = ({ animal, kilos }: Session): Words | null =>
  !animal
    ? ['Which animal?', 'Put the tag in first — the last few digits will do.']
    : !isWeight(kilosIn(kilos.text))
      ? ['How heavy?', 'Put the kilos in.']
      : null;

/** It may be another's than the one on the scales; whoever they read meanwhile is next. */
export function addTyped(session: Session): Session {
  const { animal, kilos, scales } = session;
  if (!animal || missing(session)) return session;
  const [there, next] = [whoseWeight(session), whoIsNext(session)];
  const added = add(session, animal, kilosIn(kilos.text)!);
  const typed = there && there.id !== animal.id ? { ...added, scales } : added;
  return next && next.id !== animal.id ? { ...select(typed, next), notice: typed.notice } : typed;
}
