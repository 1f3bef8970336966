import type { LedgerActions, LedgerCategory, LedgerPaperResult } from '@/lib/books/ledger/ledgerActions';
import { IN, INVOICED, OUT } from '@/lib/money/categories';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { refuse } from '../hmrc/actions';
import type { Answer, Asker, Host } from '../host';
import { notPlayed } from '../play';
import { book, sentTo, wentAsReceipt } from './booking';
import { accountsOf, suggestionsFor } from './chart';
import { linkOf, startSignIn, workingLink, type At } from './links';
import { papersOf } from './papers';

type Acts = {
  [A in keyof LedgerActions]: (
    host: Host,
    asked: LedgerActions[A]['ask'],
    at: At & Pick<Asker, 'page'>,
  ) => LedgerActions[A]['reply'];
};

const CATEGORIES: LedgerCategory[] = [
  ...OUT.map(({ key, label, group }) => ({ key, label, side: group === 'capital' ? 'capital' : 'cost' }) as const),
  ...[...IN, INVOICED].map(({ key, label }) => ({ key, label, side: 'income' }) as const),
];

const ACTIONS: Acts = {
  status: (host, _, at) => {
    const { works, hasRunOut, org, tenants, accounts, defaults } = linkOf(host, at);
    if (!works) return { connected: false, needsReconnect: hasRunOut };
    return {
      connected: true,
      org: org?.name,
      sandbox: true,
      sent: sentTo(host, at).length,
      tenants,
      hasDefaults: !!defaults.sale && !!defaults.purchase,
      matched: Object.keys(accounts).length,
    };
  },

  connect: (host, _, at) => startSignIn(host, at, at.page),

  disconnect: (host, _, { farm, provider }) => {
    const sql = 'UPDATE ledger_links SET signedInOn = NULL WHERE farm = ? AND provider = ?';
    host.db.prepare(sql).run(farm, provider);
    return {};
  },

  pickTenant: (host, { tenantId }, at) => {
    if (!linkOf(host, at).tenants.some(({ id }) => id === tenantId))
      throw refuse('no_such_org', `${PROVIDER_LABEL[at.provider]} has no such organisation for you.`, 404);
    const sql = 'UPDATE ledger_links SET org = ? WHERE farm = ? AND provider = ?';
    host.db.prepare(sql).run(tenantId, at.farm, at.provider);
    return {};
  },

  accounts: (host, _, at) => {
    const { accounts, defaults, asDrafts } = workingLink(host, at);
    return { accounts: accountsOf(at.provider), categories: CATEGORIES, map: accounts, defaults, asDrafts };
  },

  suggest: (host, _, at) => {
    workingLink(host, at);
    return { suggestions: suggestionsFor(at.provider) };
  },

  saveMap: (host, { accounts, defaults, asDrafts }, at) => {
    workingLink(host, at);
    const ids = new Set(accountsOf(at.provider).map(({ id }) => id));
    const own = Object.entries(accounts).filter(
      ([key, id]) => CATEGORIES.some((one) => one.key === key) && ids.has(id),
    );
    const known = (id: string) => (ids.has(id) ? id : '');
    host.db
      .prepare(
        `UPDATE ledger_links SET accounts = ?, sale = ?, purchase = ?, asDrafts = COALESCE(?, asDrafts)
         WHERE farm = ? AND provider = ?`,
      )
      .run(
        JSON.stringify(Object.fromEntries(own)),
        known(defaults.sale),
        known(defaults.purchase),
        asDrafts === undefined ? null : Number(asDrafts),
        at.farm,
        at.provider,
      );
    return {};
  },

  send: (host, { kind, id }, at) => {
    const link = workingLink(host, at);
    const paper = papersOf(host, at.farm).find((one) => one.kind === kind && one.id === id);
    return paper ? book(host, at, link, paper) : { ok: false, say: `That ${kind} hasn't reached us. Check it first.` };
  },

  sendSince: (host, { from, limit, skip }, at) => {
    const link = workingLink(host, at);
    const passed = new Set([...skip, ...sentTo(host, at).map(({ kind, id }) => `${kind}:${id}`)]);
    const isThere = wentAsReceipt(host, at);
    const toGo = papersOf(host, at.farm).filter(
      (paper) => paper.day >= from && !paper.isForBill && !isThere(paper) && !passed.has(`${paper.kind}:${paper.id}`),
    );
    const batch = toGo.slice(0, limit);
    const results = batch.map((paper): LedgerPaperResult => {
      const { kind, id } = paper;
      return { kind, id, ...book(host, at, link, paper) };
    });
    return { results, remaining: toGo.length - batch.length };
  },
};

/** A made-up ledger: the papers that it is sent are those that the farm's phones sent before. */
export const ledger =
  (provider: LedgerProvider): Answer =>
  (host, body, { farm, page }) => {
    const { action } = body as { action?: unknown };
    const label = PROVIDER_LABEL[provider];
    if (typeof action !== 'string' || !Object.hasOwn(ACTIONS, action))
      return notPlayed(`"${String(action)}" at ${label}`);
    if (!farm && action === 'status') return { connected: false };
    if (!farm)
      throw refuse(
        'no_farm',
        `Turn on cloud backup first (More → Your data). What goes to ${label} is taken from there.`,
        401,
      );
    return ACTIONS[action as keyof Acts](host, body as never, { farm, provider, page });
  };
