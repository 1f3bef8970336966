/** What HMRC's test service keeps. */
export const HMRC_TABLES = `
  -- A farm's link: since when it has one, when it last signed in (NULL after signing out), and whether for Income Tax too.
  CREATE TABLE IF NOT EXISTS hmrc_links (farm TEXT PRIMARY KEY, since TEXT NOT NULL, signedInOn TEXT, itsa INTEGER);
  -- The VAT returns that were sent, one for each period.
  CREATE TABLE IF NOT EXISTS vat_returns (farm TEXT, periodKey TEXT, phone INTEGER, at TEXT NOT NULL, owed REAL NOT NULL,
    boxes TEXT NOT NULL, receipt TEXT NOT NULL, PRIMARY KEY (farm, periodKey));
  -- What each of them was worked out as, with its sales and purchases. One from before this was kept has none here.
  CREATE TABLE IF NOT EXISTS vat_lines (farm TEXT, periodKey TEXT, lines TEXT NOT NULL, PRIMARY KEY (farm, periodKey));
  -- The figures that each phone was shown last.
  CREATE TABLE IF NOT EXISTS vat_drafts (farm TEXT, phone INTEGER, periodKey TEXT, boxes TEXT NOT NULL,
    PRIMARY KEY (farm, phone, periodKey));
  -- All that was told about Income Tax: of each thing (an update, a step of the year's end, the return) the latest stands.
  CREATE TABLE IF NOT EXISTS itsa_filings (id INTEGER PRIMARY KEY, farm TEXT, taxYear TEXT, what TEXT, at TEXT NOT NULL,
    body TEXT NOT NULL);
`;
