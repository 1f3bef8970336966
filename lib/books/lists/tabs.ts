/** Which of the money lists an address asks for. */

export type BillTab = 'check' | 'due' | 'paid';
export type InvoiceTab = Exclude<BillTab, 'check'>;

type Asked<Kind, Tab> = {
  kind: Kind;
  /** Null where there is no such list. */
  tab: Tab | null;
  title: string;
};

const BILLS = { check: 'Bills to check', due: 'Bills to pay', paid: 'Paid by month' } as const;
const INVOICES = { due: 'Invoices unpaid', paid: 'Invoices paid' } as const;

const tabIn = <Tab extends string>(titles: Readonly<Record<Tab, string>>, show: unknown) =>
  show === undefined || show === '' ? 'paid' : Object.keys(titles).find((tab): tab is Tab => tab === show);

/** An address may come from anywhere, as a notice or a link. */
export function listAsked(
  kind: unknown = 'bills',
  show?: unknown,
): Asked<'bills', BillTab> | Asked<'invoices', InvoiceTab> | Asked<null, null> {
  if (kind === 'invoices') {
    const tab = tabIn(INVOICES, show) ?? null;
    return { kind, tab, title: INVOICES[tab ?? 'paid'] };
  }
  if (kind !== 'bills' && kind !== 'receipts' && kind !== '') return { kind: null, tab: null, title: 'Receipts' };
  const tab = tabIn(BILLS, show) ?? null;
  return { kind: 'bills', tab, title: BILLS[tab ?? 'paid'] };
}
