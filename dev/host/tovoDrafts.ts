import type { BirthDraft, InvoiceDraft, TreatmentDraft } from '@/lib/assistant/drafts/draft';
import type { FarmSnapshot } from '@/lib/assistant/snapshot';
import { addDays, todayIso } from '@/lib/base/days';
import { wholePence } from '@/lib/base/money';
import { tagOf } from '../farm/tags';

// The drafts that the played assistant makes out of the records that came with the question.

const onFarm = ({ animals }: FarmSnapshot) => animals.filter(({ status, tag }) => status === 'on_farm' && tag);

/** No herd has this mark. */
const MADE_UP = 999_999;

/** A calf or lamb of the farm's first grown female, with a tag that nobody has yet. */
export function draftBirth(farm: FarmSnapshot): BirthDraft | undefined {
  const grown = addDays(todayIso(), -365);
  const dam = onFarm(farm).find(({ sex, dob }) => sex === 'female' && (dob ?? '') < grown);
  if (!dam) return undefined;
  const taken = new Set(farm.animals.map(({ tag }) => tag));
  let calf = 1;
  while (taken.has(tagOf(MADE_UP, calf))) calf++;
  const species = dam.species === 'sheep' ? 'sheep' : 'cattle';
  return { kind: 'birth', calfTag: tagOf(MADE_UP, calf), damTag: dam.tag, species, sex: 'female' };
}

/** What was last given to an animal that is still here, once more. */
export function draftTreatment(farm: FarmSnapshot): TreatmentDraft | undefined {
  const here = new Set(onFarm(farm).map(({ tag }) => tag));
  const [first] = here;
  if (!first) return undefined;
  const [last] = farm.treatments
    .filter(({ animalTag }) => here.has(animalTag))
    .sort((a, b) => b.treatedAt.localeCompare(a.treatedAt));
  if (!last)
    return { kind: 'treatment', animalTags: [first], product: 'Made-up wormer', batch: 'B0001', withdrawalDays: 28 };
  const { animalTag, product, batch, withdrawalDays } = last;
  return { kind: 'treatment', animalTags: [animalTag], product, batch, withdrawalDays };
}

/** Two of the first job that the farm has a price for, to its first customer. */
export function draftInvoice({ invoicing: { customers, jobRates, vatScheme } }: FarmSnapshot): InvoiceDraft {
  const [customer = { name: 'Made-up customer', email: 'customer@example.com' }] = customers;
  const [job = { description: 'Made-up hedge cutting', rate: 45, unit: 'hour', vatPct: 20 }] = jobRates;
  const { description, rate, unit, vatPct } = job;
  const line = {
    description,
    qty: 2,
    unit,
    rate,
    amount: wholePence(2 * rate),
    vatPct: vatScheme === 'none' ? 0 : (vatPct ?? 20),
  };
  return { kind: 'invoice', customerName: customer.name, customerEmail: customer.email ?? undefined, lines: [line] };
}
