/** What the service host reads off farm papers. Any of it may be missing: a screen takes what is there. */

/** What a passport says of its animal. */
export type PassportDetails = {
  tag: string;
  breed?: string | null;
  sex?: string | null;
  dob?: string | null;
  damTag?: string | null;
};
export type PassportsReading = { tags?: string[]; details?: PassportDetails[]; unreadable?: unknown[] };
export type EarTagsReading = { tags?: string[]; unreadable?: string[] };

/** A medicine on a bill or receipt. */
export type MedicineLine = {
  product?: string | null;
  quantity?: string | null;
  batch?: string | null;
  expiry?: string | null;
};

/** A seed, fertiliser or spray on a bill or receipt. */
export type CropInputLine = {
  kind?: string | null;
  product?: string | null;
  quantity?: string | null;
  batch?: string | null;
  crop?: string | null;
  variety?: string | null;
  treatment?: string | null;
  analysis?: string | null;
  mapp?: string | null;
  actives?: string | null;
};

/** Money is in pounds, days are "YYYY-MM-DD" or as the paper writes them. */
export type BillReading = {
  payee?: string | null;
  amount?: number | null;
  dueDate?: string | null;
  /** "calculated" where no due day was printed and it was worked out from the `terms`. */
  dueDateSource?: string | null;
  terms?: string | null;
  vat?: number | null;
  category?: string | null;
  invoiceDate?: string | null;
  /** "statement": a list of invoices already had, and no bill. */
  kind?: string | null;
  medicines?: MedicineLine[] | null;
  inputs?: CropInputLine[] | null;
};

export type ReceiptReading = {
  supplier?: string | null;
  total?: number | null;
  vat?: number | null;
  category?: string | null;
  date?: string | null;
  medicines?: MedicineLine[] | null;
  inputs?: CropInputLine[] | null;
};

export type MoneyInReading = {
  category?: string | null;
  payer?: string | null;
  gross?: number | null;
  deductions?: number | null;
  vat?: number | null;
  date?: string | null;
  note?: string | null;
  milk?: MilkReading | null;
};

/** A milk statement's own figures: pence a litre, per cent, thousands of cells. */
export type MilkReading = {
  litres?: number | null;
  pricePpl?: number | null;
  basePpl?: number | null;
  butterfat?: number | null;
  protein?: number | null;
  scc?: number | null;
  bactoscan?: number | null;
  periodFrom?: string | null;
  periodTo?: string | null;
};

/** How long after a medicine an animal's meat and milk may not be eaten. */
export type WithdrawalEntry = {
  species?: string | null;
  meatDays?: number | null;
  milkHours?: number | null;
  notForMilk?: boolean | null;
  note?: string | null;
};

/** What stands on a medicine's bottle. */
export type LabelReading = {
  product?: string | null;
  batch?: string | null;
  expiry?: string | null;
  withdrawal?: WithdrawalEntry[] | null;
};

/** A medicine's official data. */
export type MedicineInfo = {
  title?: string | null;
  vm?: string | null;
  category?: string | null;
  antibiotic?: boolean | null;
  /** What it is licensed for. */
  species: string[];
  withdrawal?: WithdrawalEntry[] | null;
  source?: string | null;
  spcUrl?: string | null;
  purpose?: string | null;
  lastsWeeks?: number | null;
};
