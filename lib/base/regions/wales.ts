import { england } from './england';
import type { RegionPack } from './pack';

/** In 2026 the slurry periods begin later. */
const except = { year: 2026, from: [11, 15] } as const;

export const wales: RegionPack = {
  ...england,
  region: 'GB-WLS',
  name: 'Wales',
  livestock: { ...england.livestock, sheepRegister: 'EIDCymru' },
  land: {
    ...england.land,
    closedPeriods: [
      { what: 'slurry', land: 'grass', from: [10, 15], to: [1, 15], under: 'Across Wales, ', except },
      { what: 'slurry', land: 'grass', light: true, from: [9, 1], to: [12, 31], under: 'Across Wales, ', except },
      { what: 'slurry', land: 'tillage', from: [10, 1], to: [1, 31], under: 'Across Wales, ', except },
      { what: 'slurry', land: 'tillage', light: true, from: [8, 1], to: [12, 31], under: 'Across Wales, ', except },
      { what: 'fertiliser', land: 'grass', from: [9, 15], to: [1, 15], under: 'Across Wales, ' },
      { what: 'fertiliser', land: 'tillage', from: [9, 1], to: [1, 15], under: 'Across Wales, ' },
    ],
    slurryStorage: { months: 5, under: 'Across Wales' },
  },
  formats: { ...england.formats, speechWords: ['BCMS', 'EIDCymru', 'CPH', 'Red Tractor', 'APHA', 'RPW'] },
  features: { ...england.features, rpaImport: false },
};
