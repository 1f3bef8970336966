/*
 * Puts a draft into words for the farmer to check before he confirms it. draftLines works from the
 * draft and its day alone and marks gaps with a question, while checkDraft takes a whole message
 * and asks the records for what they can add.
 */
import { fmtMoney, fmtQty, unitLabel } from '@/lib/base/format';
import { readObject } from '@/lib/base/json';
import { dayAndYear } from '@/lib/base/when';
import { todayHere } from '@/lib/base/days';
import type { ChatMessage } from './chat';
import { readDraft, type ChatDraft, type DraftLine } from './draft';
import { birthLines } from './draftedBirth';
import { needsForm } from './draftedTreatment';
import { draftDay } from './draftDay';

/** What a draft says, a line each. */
export function draftLines(messageId: string, draft: ChatDraft): string[] {
  if (draft.kind === 'invoice') {
    const { customerName, lines } = draft;
    // VAT is added line by line: 100 at 20% and 50 without VAT come to £170.00. A line without an
    // amount counts as nothing.
    const total = lines.reduce((sum, { amount = 0, vatPct = 0 }) => sum + amount * (1 + vatPct / 100), 0);
    return [`To ${customerName || '(who?)'}`, ...lines.map(invoiceLine), `Total £${total.toFixed(2)}`];
  }
  const day = draftDay(messageId, draft);
  const isToday = day === todayHere();
  if (draft.kind === 'birth') {
    const { calfTag = '(tag?)', damTag = '(tag?)', sex = '?', species = 'cattle', date } = draft;
    // A day that was given stands as it is; otherwise it is the day the draft was drawn up, so one
    // left overnight no longer says "today".
    return [`${calfTag} — dam ${damTag} · ${sex} ${species} · ${date ?? (isToday ? 'today' : day)}`];
  }
  // The defaults step in only for what is missing, so a withdrawal of 0 days shows as 0 and not as
  // a question.
  const { animalTags, product = '(product?)', batch, withdrawalDays = '(how many?)' } = draft;
  const who = animalTags.join(', ') || '(which animals?)';
  const what = `${who} · ${product}${batch ? ` batch ${batch}` : ''} · ${withdrawalDays} day withdrawal`;
  return isToday ? [what] : [what, `Given ${dayAndYear(day)}`];
}

function invoiceLine({ description = '', qty, unit, rate, amount, vatPct }: DraftLine) {
  const price = qty && rate ? `, ${fmtQty(qty, unit)} ${unitLabel(unit)} @ ${fmtMoney(rate)}` : '';
  return `${description}${price} — ${fmtMoney(amount)}${vatPct ? ` + ${vatPct}% VAT` : ''}`;
}

/** What the farm's records add to a message's draft: more lines, and whether it is to be checked in its form. */
export async function checkDraft(message: string) {
  // With no id to tell the time, draftDay falls back on today for a birth without a date.
  const { id = '', draft: kept } = readObject<ChatMessage>(message);
  const draft = readDraft(kept);
  return {
    lines: draft?.kind === 'birth' ? await birthLines(draft, draftDay(id, draft)) : [],
    inForm: draft?.kind === 'treatment' && (await needsForm(draft)),
  };
}
