import { england } from './england';
import type { RegionPack } from './pack';

export const scotland: RegionPack = {
  ...england,
  region: 'GB-SCT',
  name: 'Scotland',
  livestock: {
    ...england.livestock,
    standstillDays: { cattle: 13, sheep: 13 },
    tbPreMovementDays: null,
    cattleRegister: 'ScotEID',
    sheepRegister: 'ScotEID',
  },
  land: {
    ...england.land,
    closedPeriods: england.land.closedPeriods.map((period) =>
      period.what === 'fertiliser' ? { ...period, to: [2, 15] } : period,
    ),
    buffers: {
      ...england.land.buffers,
      spreading:
        'No spreading within 10 m of a watercourse or 50 m of a spring, well or borehole (the GBRs). Not on waterlogged, flooded, frozen or snow-covered ground.',
    },
  },
  formats: { ...england.formats, speechWords: ['ScotEID', 'CPH', 'NVZ', 'Red Tractor', 'QMS', 'APHA'] },
  features: { ...england.features, toFile: false, appointAgent: false, rpaImport: false },
};
