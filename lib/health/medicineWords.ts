/*
 * Turns a medicine in hand into the sentences shown beside it, once official data is there for its
 * product and species. It takes the chosen periods from `shown`, has them put in words by the
 * look-up functions, and adds warnings where the species isn't licensed or the bottle disagrees.
 */
import type { MedicineInfo, WithdrawalEntry } from '@/lib/link/papers/readings';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { shown, type Medicine } from './medicineInHand';
import { eachPeriod, isAbout, periodNotes, withdrawalText } from './medicineLookUp';

/** What the farmer is told of a medicine that the official list has. */
export function medicineWords(medicine: Medicine, milkMatters: boolean) {
  const { info, official, printed, expiry } = shown(medicine);
  if (!info) return null;
  const { title, vm, category, antibiotic, source, spcUrl } = info;
  const withdrawal = withdrawalText(official, milkMatters);
  // Empty unless the entries read differently. Those lines already carry their own notes, so the
  // bare notes are used only when there are none.
  const periods = eachPeriod(info.withdrawal, medicine.species, milkMatters);
  return {
    title: title ?? medicine.product.trim(),
    about: [vm && `Vm ${vm}`, category, antibiotic && 'antibiotic', expiry && `use by ${expiry}`]
      .filter(Boolean)
      .join(' · '),
    withdrawal: withdrawal && `Withdrawal: ${withdrawal}`,
    notes: periods.length
      ? ['The longest of these counts:', ...periods]
      : periodNotes(info.withdrawal, medicine.species),
    unlicensed: unlicensed(info, medicine.species),
    labelSays: labelSays(official, printed),
    source: `From the ${source ?? 'VMD'}'s official sheet. Check it against the bottle.`,
    link: spcUrl,
  };
}

function unlicensed(info: MedicineInfo, species: AnimalSpecies) {
  // An empty list of species means that nothing is known about licensing, so no warning is given.
  const licensed = info.species ?? [];
  if (!licensed.length || licensed.some((one) => isAbout(species, one))) return null;
  const others = licensed.join(', ').toLowerCase();
  return `This one's licensed for ${others}, not ${species}. Using it on ${species} needs your vet's say-so, and the withdrawal they give you.`;
}

/** Where the label gives other days for meat than the official sheet, which counts. */
function labelSays(official?: WithdrawalEntry | null, printed?: WithdrawalEntry | null) {
  const sheetDays = official?.meatDays;
  const labelDays = printed?.meatDays;
  // Zero days is a figure like any other; only a missing one ends the comparison. A label's 28
  // against a sheet's 35 gives the warning.
  if (sheetDays == null || labelDays == null || sheetDays === labelDays) return null;
  return `The bottle says ${labelDays} days for meat; the VMD's current sheet says ${sheetDays}. Using the VMD's — check with your vet if unsure.`;
}
