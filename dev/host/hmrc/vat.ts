import { addDays } from '@/lib/base/days';
import type { VatActions, VatBoxes, VatDraft, VatObligation, VatPeriod, VatReceipt } from '@/lib/books/vat/returns';
import { first, type Asker, type Host } from '../host';
import { hash, recordsOf, todayOf } from '../play';
import { businessOf, refuse, type Acts } from './actions';
import { linkOf, signedIn } from './signIn';
import type { ToldReturn } from './toldReturns';
import { vatPeriods } from './vatPeriods';
import { vatReturn } from './vatReturn';
import { registeredTimes } from './vatSchemes';

const DECLARATION =
  'When you submit this VAT information you are making a legal declaration that the information is true and complete. A false declaration can result in prosecution.';

type Filed = { periodKey: string; phone: number; at: string; owed: number; boxes: string; receipt: string };

/** The returns that HMRC had from a farm through this host. */
export const vatReturnsOf = (host: Host, farm: string) =>
  host.db
    .prepare('SELECT periodKey, phone, at, owed, boxes, receipt FROM vat_returns WHERE farm = ? ORDER BY at')
    .all(farm) as Filed[];

/** Only who is VAT registered has any, or was when it was linked or later. */
function periodsOf(host: Host, farm: string) {
  const { since = todayOf(host) } = linkOf(host, farm);
  const registered = registeredTimes(host, farm);
  const isKnown = registered.some(({ to }) => addDays(since, -1) <= to); // it may be linked on the day on which it leaves
  return isKnown ? vatPeriods(since, todayOf(host), vatReturnsOf(host, farm), registered) : [];
}

function periodOf(host: Host, farm: string, { periodKey }: VatPeriod) {
  const period = periodsOf(host, farm).find((one) => one.periodKey === periodKey);
  if (!period) throw refuse('no_period', "HMRC doesn't want a VAT return for that period.", 404);
  return period;
}

type Told = { periodKey: string; lines: string };

/**
 * The returns just before one, the first one first, as far back as it is known what they told. One sent elsewhere held all
 * of its quarter, and one that is still to go takes itself what came in late before it.
 */
function returnsBefore(host: Host, farm: string, { start }: VatObligation) {
  const lines = host.db.prepare('SELECT periodKey, lines FROM vat_lines WHERE farm = ?').all(farm) as Told[];
  const told = new Map(lines.map((one) => [one.periodKey, JSON.parse(one.lines) as VatDraft]));
  const returns: ToldReturn[] = [];
  for (const period of periodsOf(host, farm).sort((a, b) => (a.start < b.start ? 1 : -1))) {
    if (period.start >= start) continue;
    const draft = told.get(period.periodKey);
    if (!draft) break;
    returns.unshift({ ...draft, start: period.start, end: period.end });
  }
  return returns;
}

/** Works a return out anew, and remembers that the phone was shown it. */
function draftFor(host: Host, { farm, phone = 0 }: Asker, period: VatObligation): VatDraft {
  const { periodKey, start, end, status } = period;
  const draft = vatReturn(
    {
      accounting: businessOf(host, farm).vatAccounting ?? '',
      registered: registeredTimes(host, farm),
      bills: recordsOf(host, farm, 'bills'),
      receipts: recordsOf(host, farm, 'receipts'),
      invoices: recordsOf(host, farm, 'invoices'),
      moneyIn: recordsOf(host, farm, 'money_in'),
    },
    start,
    end,
    status === 'O' ? returnsBefore(host, farm, period) : [], // one that has gone is shown as the books have it
  );
  const boxes = JSON.stringify(draft.boxes);
  host.db.prepare('INSERT OR REPLACE INTO vat_drafts VALUES (?, ?, ?, ?)').run(farm, phone, periodKey, boxes);
  const isWhole = Object.values(draft.holes).every((gaps) => !gaps.length);
  return { ...draft, ready: isWhole && status === 'O' && end < todayOf(host) };
}

/** Made up, and to be seen as that. */
function receiptFor(farm: string, periodKey: string, at: string, owed: number): VatReceipt {
  const number = `0000${String(Math.floor(hash(farm, periodKey) * 1e8)).padStart(8, '0')}`;
  return { formBundle: number, processingDate: at, ...(owed > 0 && { chargeRef: `MADEUP${number.slice(-6)}` }) };
}

export const vat: Acts<VatActions> = {
  obligations: (host, _, { farm }) => {
    signedIn(host, farm);
    return { obligations: periodsOf(host, farm) };
  },

  draft: (host, asked, from) => {
    const period = periodOf(host, from.farm, asked);
    const reply = { vat: draftFor(host, from, period), declaration: DECLARATION };
    const filed = vatReturnsOf(host, from.farm).find(({ periodKey }) => periodKey === period.periodKey);
    if (!filed) return reply;
    const { formBundle } = JSON.parse(filed.receipt) as VatReceipt;
    return { ...reply, sent: { at: filed.at, formBundle, boxes: JSON.parse(filed.boxes) as VatBoxes } };
  },

  submit: (host, { owed, declaration, ...asked }, from) => {
    const { farm, phone = 0 } = from;
    signedIn(host, farm);
    const period = periodOf(host, farm, asked);
    const { periodKey } = period;
    // One request may arrive twice. Whoever sent the return is given its receipt again.
    const filed = vatReturnsOf(host, farm).find((one) => one.periodKey === periodKey);
    if (filed?.phone === phone && filed.owed === owed) return { receipt: JSON.parse(filed.receipt) as VatReceipt };
    if (period.status !== 'O') throw refuse('sent', 'HMRC already has a VAT return for that period.', 409);
    if (declaration !== true) throw refuse('not_declared', 'Tick the declaration first.');

    const sql = 'SELECT boxes FROM vat_drafts WHERE farm = ? AND phone = ? AND periodKey = ?';
    const shown = first<{ boxes: string }>(host.db, sql, farm, phone, periodKey)?.boxes;
    const draft = draftFor(host, from, period);
    const boxes = JSON.stringify(draft.boxes);
    const sorry = (error: string, say: string) => ({ ok: false as const, error, say, vat: draft });
    if (boxes !== shown || draft.owed !== owed)
      return sorry(
        'changed',
        'Your books have changed since these figures were worked out. Check the new ones, then send.',
      );
    if (!draft.ready) return sorry('not_ready', "This return can't go yet. Answer what's still open first.");

    const at = todayOf(host) + new Date().toISOString().slice(10);
    const receipt = receiptFor(farm, periodKey, at, draft.owed);
    host.db
      .prepare('INSERT INTO vat_returns VALUES (?, ?, ?, ?, ?, ?, ?)')
      .run(farm, periodKey, phone, at, owed, boxes, JSON.stringify(receipt));
    host.db.prepare('INSERT INTO vat_lines VALUES (?, ?, ?)').run(farm, periodKey, JSON.stringify(draft));
    return { receipt };
  },
};
