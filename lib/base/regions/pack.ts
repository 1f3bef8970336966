import type { ukTags } from './ukTags';

/** The rules, words and formats that change with the part of the country that the farm is in. */
export type RegionPack = {
  country: string;
  region: string;
  name: string;
  tags: typeof ukTags;
  holding: { label: string; placeholder: string; looksRight: (text: string) => boolean };
  /** A null means that the rule doesn't apply in the region. */
  livestock: {
    passportDays: number;
    reportDays: number;
    standstillDays: { cattle: number; sheep: number } | null;
    tbPreMovementDays: number | null;
    /** Who gives the licences after a TB test that wasn't clear. */
    tbOffice: string;
    cattleRegister: string;
    sheepRegister: string;
    assurance: { name: string; recordsTitle: string };
  };
  land: {
    closedPeriods: readonly ClosedPeriod[];
    hedgeBan: { from: MonthAndDay; to: MonthAndDay; why: string };
    buffers: { spreading: string; fertiliser: string; spraying: string };
    slurryStorage: { months: number; under: string };
  };
  formats: { locale: string; currency: string; area: string; speechLocale: string; speechWords: readonly string[] };
  features: Record<Feature, boolean>;
};

type Feature =
  'vat' | 'incomeTax' | 'yearEnd' | 'tbTest' | 'passports' | 'toFile' | 'appointAgent' | 'rpaImport' | 'milkStatement';

export type MonthAndDay = readonly [month: number, day: number];

/** When something may not be spread. A period whose end comes before its start runs over the new year. */
export type ClosedPeriod = {
  what: 'slurry' | 'fertiliser';
  land: 'grass' | 'tillage';
  /** The row for light, sandy or shallow soils. */
  light?: true;
  from: MonthAndDay;
  to: MonthAndDay;
  /** How the warning begins. */
  under: string;
  /** Other dates, for a job that begins in this calendar year. */
  except?: { year: number; from: MonthAndDay; to?: MonthAndDay };
};
