import { todayHere } from '@/lib/base/days';
import { fmtExactQty, fmtMoney, fmtRate, unitLabel } from '@/lib/base/format';
import { dayAndYear } from '@/lib/base/when';
import { damWarning } from './birth';
import { draftDay, type ChatDraft, type DraftLine } from './draft';
import { needsForm } from './treatment';

/** What a message's draft says, a line each. */
export function draftLines(messageId: string, draft: ChatDraft): string[] {
  if (draft.kind === 'invoice') {
    const { customerName, lines } = draft;
    const total = lines.reduce((sum, { amount = 0, vatPct = 0 }) => sum + amount * (1 + vatPct / 100), 0);
    return [`To ${customerName || '(who?)'}`, ...lines.map(invoiceLine), `Total £${total.toFixed(2)}`];
  }
  const day = draftDay(messageId, draft);
  const isToday = day === todayHere();
  if (draft.kind === 'birth') {
    const { calfTag = '(tag?)', damTag = '(tag?)', sex = '?', species = 'cattle', date } = draft;
    return [`${calfTag} — dam ${damTag} · ${sex} ${species} · ${date ?? (isToday ? 'today' : day)}`];
  }
  const { animalTags, product = '(product?)', batch, withdrawalDays = '(how many?)' } = draft;
  const who = animalTags.join(', ') || '(which animals?)';
  const what = `${who} · ${product}${batch ? ` batch ${batch}` : ''} · ${withdrawalDays} day withdrawal`;
  return isToday ? [what] : [what, `Given ${dayAndYear(day)}`];
}

/** Quantity and rate as the invoice will have them, so that they make its amount: a half load isn't a whole one. */
function invoiceLine({ description = '', qty, unit, rate, amount, vatPct }: DraftLine) {
  const measure = `${fmtExactQty(qty ?? 0, unit)} ${unitLabel(unit)}`.trim();
  const price = qty && rate ? `, ${measure} @ ${fmtRate(rate)}` : '';
  return `${description}${price} — ${fmtMoney(amount)}${vatPct ? ` + ${vatPct}% VAT` : ''}`;
}

/** What the farm's records say of a draft, given as JSON: whether its form asks for more, and what to warn of. */
export async function checkDraft(text: string) {
  const draft = JSON.parse(text) as ChatDraft | null;
  return {
    inForm: draft?.kind === 'treatment' && (await needsForm(draft)),
    warning: draft?.kind === 'birth' ? await damWarning(draft) : null,
  };
}
