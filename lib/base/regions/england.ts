import type { RegionPack } from './pack';
import { ukTags } from './ukTags';

export const england: RegionPack = {
  country: 'GB',
  region: 'GB-ENG',
  name: 'England',
  tags: ukTags,
  holding: {
    label: 'CPH number',
    placeholder: '12/345/6789',
    looksRight: (text) => /^\d{2}\s*\/\s*\d{3}\s*\/\s*\d{4}$/.test(text.trim()),
  },
  livestock: {
    passportDays: 27,
    reportDays: 3,
    standstillDays: { cattle: 6, sheep: 6 },
    tbPreMovementDays: 60,
    tbOffice: 'APHA',
    cattleRegister: 'BCMS',
    sheepRegister: 'LIS',
    assurance: { name: 'Red Tractor', recordsTitle: 'Red Tractor records' },
  },
  land: {
    closedPeriods: [
      { what: 'slurry', land: 'grass', from: [10, 15], to: [1, 31], under: 'In an NVZ, ' },
      { what: 'slurry', land: 'grass', light: true, from: [9, 1], to: [12, 31], under: 'In an NVZ, ' },
      { what: 'slurry', land: 'tillage', from: [10, 1], to: [1, 31], under: 'In an NVZ, ' },
      { what: 'slurry', land: 'tillage', light: true, from: [8, 1], to: [12, 31], under: 'In an NVZ, ' },
      { what: 'fertiliser', land: 'grass', from: [9, 15], to: [1, 15], under: 'In an NVZ, ' },
      { what: 'fertiliser', land: 'tillage', from: [9, 1], to: [1, 15], under: 'In an NVZ, ' },
    ],
    hedgeBan: { from: [3, 1], to: [8, 31], why: 'nesting birds' },
    buffers: {
      spreading:
        'No spreading within 10 m of a watercourse (6 m with a trailing shoe or injector) or 50 m of a spring, well or borehole. Not on waterlogged, flooded, frozen or snow-covered ground.',
      fertiliser: 'No fertiliser within 2 m of a watercourse.',
      spraying: 'Follow the label: buffer zones (LERAP) by water, and keep stock out for as long as it says.',
    },
    slurryStorage: { months: 5, under: 'In an NVZ' },
  },
  formats: {
    locale: 'en-GB',
    currency: 'GBP',
    area: 'both',
    speechLocale: 'en-GB',
    speechWords: ['BCMS', 'CTS', 'CPH', 'NVZ', 'Red Tractor', 'APHA', 'Defra'],
  },
  features: {
    vat: true,
    incomeTax: true,
    yearEnd: true,
    tbTest: true,
    passports: true,
    toFile: true,
    appointAgent: true,
    rpaImport: true,
    milkStatement: true,
  },
};
