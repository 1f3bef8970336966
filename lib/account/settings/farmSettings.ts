import { farmYears } from '@/lib/money/periods';
import { selectOne, write, type Db } from '@/lib/store/db';
import { getFarmAssured } from '@/lib/store/health/assurance';
import { groupRules, type GroupRules } from '@/lib/store/herd/groupRules';
import { metasOrNone } from '@/lib/store/meta';
import { getBusinessDetails, getBusinessProfile } from '@/lib/store/money/business';
import { getInvoiceSeq } from '@/lib/store/money/invoices';
import { getVatScheme, getYearEnd } from '@/lib/store/money/vatAndYearEnd';
import { getPayday } from '@/lib/store/staff/workers';

/** Shown as they are stored. */
const PLAIN = [
  'farmName',
  'areaUnit',
  'cph',
  'collectorName',
  'collectorPhone',
  'holdingAddress',
  'businessEmail',
  'businessPhone',
  'bankAccountName',
  'bankSortCode',
  'bankAccountNumber',
  'payTerms',
  'vatNumber',
] as const;

/** All that waits for Save. What is typed is text, numbers too; each has its setting's name but for `nextInvoice`. */
async function readForm({ weanWeeks, storeMonths, finish }: GroupRules, db: Db) {
  const { region, ...plain } = await metasOrNone([...PLAIN, 'region'], db);
  const { tradingName, payDays, logo, banner, colour, template } = await getBusinessDetails(db);
  const { type, vatAccounting } = await getBusinessProfile(db);
  return {
    ...plain,
    region: region || 'GB-ENG',
    farmAssured: await getFarmAssured(db),
    weanWeeks: String(weanWeeks),
    storeMonths: String(storeMonths),
    finishAgeFemale: String(finish.female),
    finishAgeMale: String(finish.male),
    tradingName,
    payDays,
    businessLogo: logo,
    businessBanner: banner,
    businessColour: colour,
    invoiceTemplate: template,
    nextInvoice: String((await getInvoiceSeq(db)) + 1),
    vatScheme: await getVatScheme(db),
    businessType: type,
    vatAccounting,
  };
}

/** Whether there is anything that counts another way in the books after a change of VAT scheme. */
const hasPapers = async (db: Db) =>
  !!(await selectOne(
    db,
    `SELECT 1 FROM bills UNION ALL SELECT 1 FROM receipts UNION ALL SELECT 1 FROM invoices
     UNION ALL SELECT 1 FROM money_in LIMIT 1`,
  ));

/** Read in a transaction, which fails as a whole: a setting that only seemed empty might be taken for one that is. */
export const readFarmSettings = () =>
  write(async (db) => {
    const yearEnd = await getYearEnd(db);
    const [, ...earlierYears] = farmYears(new Date(), yearEnd);
    const rules = await groupRules(db);
    const form = await readForm(rules, db);
    const payday = await getPayday(db);
    return { form, moves: rules.moves, yearEnd, earlierYears, payday, hasPapers: await hasPapers(db) };
  });

export type FarmSettings = Awaited<ReturnType<typeof readFarmSettings>>;
export type SettingsForm = FarmSettings['form'];

/** What the farmer changed and didn't save yet. */
export type SettingsEdits = Partial<SettingsForm>;

/** The settings with what the farmer changed. A trading name that repeats the farm's name changes with it. */
export function withEdits(stored: SettingsForm, edits: SettingsEdits): SettingsForm {
  const shown = { ...stored, ...edits };
  const repeats = edits.tradingName === undefined && stored.tradingName === stored.farmName;
  return repeats ? { ...shown, tradingName: shown.farmName } : shown;
}

export const isEdited = (stored: SettingsForm, edits: SettingsEdits) =>
  (Object.keys(edits) as (keyof SettingsForm)[]).some((name) => edits[name] !== stored[name]);
