import { todayHere } from '@/lib/base/days';
import { fmtExactQty, fmtMoney, fmtRate, unitLabel } from '@/lib/base/format';
import { dayAndYear } from '@/lib/base/when';
import { carriesTax, invoiceSums, lineFromSent, pctUnder } from '@/lib/money/invoice/invoiceLines';
import type { InvoiceLine } from '@/lib/store/money/invoices';
import { getVatScheme, type VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { damWarning } from './birth';
import { draftDay, type ChatDraft } from './draft';
import { needsForm } from './treatment';

/** What a message's draft says, a line each. An invoice has the prices that its form will have. */
export function draftLines(messageId: string, draft: ChatDraft, scheme: VatScheme = 'registered'): string[] {
  if (draft.kind === 'invoice') {
    const lines = draft.lines.map(lineFromSent);
    const shown = lines.map((line) => ({ ...line, vatPct: pctUnder(scheme, line.vatPct) }));
    const { items, total } = invoiceSums(shown, carriesTax(scheme));
    return [`To ${draft.customerName || '(who?)'}`, ...items.map(invoiceLine), `Total £${total.toFixed(2)}`];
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

/** A line as the invoice will have it: what its quantity and rate come to counts, whatever amount was drafted. */
function invoiceLine({ description, qty, unit, rate, amount, vatPct }: InvoiceLine) {
  const price = qty && rate ? `, ${`${fmtExactQty(qty, unit)} ${unitLabel(unit)}`.trim()} @ ${fmtRate(rate)}` : '';
  return `${description}${price} — ${fmtMoney(amount)}${vatPct ? ` + ${vatPct}% VAT` : ''}`;
}

/** What the farm's records say of a draft, given as JSON: whether its form asks for more, and what to warn of. */
export async function checkDraft(text: string) {
  const draft = JSON.parse(text) as ChatDraft | null;
  return {
    inForm: draft?.kind === 'treatment' && (await needsForm(draft)),
    warning: draft?.kind === 'birth' ? await damWarning(draft) : null,
    scheme: await getVatScheme(),
  };
}
