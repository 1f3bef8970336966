/** What the made-up ledgers keep. */
export const LEDGER_TABLES = `
  -- A farm's link to a ledger: when it last signed in (NULL after disconnecting), and what it gave access to. The accounts
  -- that its money categories go to outlast a sign-in.
  CREATE TABLE IF NOT EXISTS ledger_links (farm TEXT, provider TEXT, signedInOn TEXT, tenants TEXT NOT NULL, org TEXT,
    accounts TEXT NOT NULL DEFAULT '{}', sale TEXT NOT NULL DEFAULT '', purchase TEXT NOT NULL DEFAULT '',
    asDrafts INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (farm, provider));
  -- How the last send of each paper went, and what the organisation's ledger holds of it (NULL where it never took it).
  CREATE TABLE IF NOT EXISTS ledger_papers (farm TEXT, provider TEXT, org TEXT, kind TEXT, id TEXT, at TEXT NOT NULL,
    error TEXT, number TEXT, entry TEXT, paidOn TEXT, paidAt TEXT, PRIMARY KEY (farm, provider, org, kind, id));
`;
