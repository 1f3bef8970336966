import { addDays } from '@/lib/base/days';
import type { LabelReading, MedicineInfo, WithdrawalEntry } from '@/lib/link/papers/readings';
import type { Actions, Host } from '../host';
import { pick, todayOf } from '../play';

type Medicine = MedicineInfo & {
  title: string;
  /** Where the printed label still has other figures than the official sheet. */
  printed?: WithdrawalEntry[];
};

/** All the medicines that there are here, and none that there are elsewhere. */
export const MEDICINES: readonly Medicine[] = [
  {
    title: 'Nosuchmectin Pour-On',
    vm: '00000/0001',
    category: 'Wormer',
    species: ['Cattle', 'Sheep'],
    purpose: 'Worms',
    lastsWeeks: 6,
    withdrawal: [
      { species: 'Cattle', meatDays: 35, notForMilk: true, note: 'Not within 60 days of calving.' },
      { species: 'Sheep', meatDays: 14, notForMilk: true },
    ],
    printed: [{ species: 'Cattle', meatDays: 28, notForMilk: true }],
  },
  {
    title: 'Pretendacillin 300 LA',
    vm: '00000/0002',
    category: 'Injection',
    antibiotic: true,
    species: ['Cattle', 'Sheep'],
    purpose: 'Pneumonia',
    withdrawal: [
      { species: 'Cattle — under the skin', meatDays: 10, milkHours: 96 },
      { species: 'Cattle — into the muscle', meatDays: 23, milkHours: 84 },
      { species: 'Sheep', meatDays: 31, notForMilk: true },
    ],
  },
  {
    title: 'Flukenever Drench',
    vm: '00000/0003',
    category: 'Flukicide',
    species: ['Sheep'],
    purpose: 'Fluke',
    lastsWeeks: 8,
    withdrawal: [{ species: 'Sheep', meatDays: 56, notForMilk: true }],
  },
];

export const medicines: Actions<'medicineInfo'> = {
  medicineInfo: (_, { name }) => {
    const wanted = name.trim().toLowerCase();
    return { info: infoOf(MEDICINES.find(({ title }) => title.toLowerCase().startsWith(wanted))) };
  },
};

const infoOf = (medicine?: Medicine): MedicineInfo | undefined => {
  if (!medicine) return undefined;
  const { printed: _, ...info } = medicine;
  return { ...info, source: 'made-up VMD', spcUrl: `https://vmd.example/${info.vm}` };
};

/** What a photo of a bottle shows: always the same for the same photo. */
export function readBottle(host: Host, imageBase64: string): { label: LabelReading; info?: MedicineInfo } {
  const medicine = pick(imageBase64, MEDICINES)!;
  const { title, withdrawal, printed = withdrawal } = medicine;
  const expiry = addDays(todayOf(host), 400).slice(0, 7);
  return { label: { product: title, batch: 'b0001', expiry, withdrawal: printed }, info: infoOf(medicine) };
}
