import { england } from './england';
import type { RegionPack } from './pack';

export const northernIreland: RegionPack = {
  ...england,
  region: 'GB-NIR',
  name: 'Northern Ireland',
  holding: {
    label: 'DAERA herd number',
    placeholder: '123456',
    looksRight: (text) => /^\d{6}$/.test(text.replace(/\s/g, '')),
  },
  livestock: {
    passportDays: 27,
    reportDays: 7,
    standstillDays: null,
    tbPreMovementDays: null,
    tbOffice: 'DAERA',
    cattleRegister: 'NIFAIS',
    sheepRegister: 'NIFAIS',
    assurance: { name: 'FQAS', recordsTitle: 'FQAS records' },
  },
  land: {
    ...england.land,
    closedPeriods: [
      { what: 'slurry', land: 'grass', from: [10, 15], to: [1, 31], under: 'Under the NAP, ' },
      { what: 'slurry', land: 'tillage', from: [10, 15], to: [1, 31], under: 'Under the NAP, ' },
      { what: 'fertiliser', land: 'grass', from: [9, 15], to: [1, 31], under: 'Under the NAP, ' },
      { what: 'fertiliser', land: 'tillage', from: [9, 15], to: [1, 31], under: 'Under the NAP, ' },
    ],
    slurryStorage: { months: 5, under: 'Under the NAP' },
  },
  formats: { ...england.formats, speechWords: ['NIFAIS', 'DAERA', 'APHIS', 'herd number', 'FQAS'] },
  features: { ...england.features, toFile: false, appointAgent: false, rpaImport: false, passports: false },
};
