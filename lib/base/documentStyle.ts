/** How an invoice looks on paper. The invoice and its preview in farm settings both draw from this. */

export type Template = 'band' | 'plain';

export const TEMPLATES = [
  { id: 'band', label: 'Banner', hint: 'Your colour or picture right across the top.' },
  { id: 'plain', label: 'Plain', hint: 'White paper, a thin line of colour. Reads like a letterhead.' },
] as const satisfies readonly { id: Template; label: string; hint: string }[];

export type ColourScheme = {
  id: string;
  label: string;
  /** The accent colour. */
  primary: string;
  /** The light tint behind table headers and totals. */
  bg: string;
  /** The banner's colour, where it isn't `primary`. */
  band?: string;
  /** The text on the banner, where it isn't white. */
  bandText?: string;
  /** Colours that older settings stored in place of an id. */
  legacy?: readonly string[];
};

export const SCHEMES: readonly [ColourScheme, ...ColourScheme[]] = [
  { id: 'ink', label: 'Black', primary: '#14170F', bg: '#F4F5F0', legacy: ['#14170F'] },
  { id: 'forest', label: 'Green', primary: '#166534', bg: '#F0FDF4', legacy: ['#1F5F3A'] },
  { id: 'navy', label: 'Navy', primary: '#1E3A5F', bg: '#EFF6FF', legacy: ['#1E3A5F'] },
  { id: 'oxblood', label: 'Red', primary: '#7F1D1D', bg: '#FEF2F2', legacy: ['#8B2F1F'] },
  { id: 'earth', label: 'Brown', primary: '#5A3E2B', bg: '#FAF5F0', legacy: ['#5A3E2B'] },
  { id: 'teal', label: 'Teal', primary: '#115E59', bg: '#F0FDFA' },
  { id: 'plum', label: 'Plum', primary: '#581C87', bg: '#FAF5FF' },
  {
    id: 'lime',
    label: 'Lime',
    primary: '#3F6212',
    bg: '#F7FEE7',
    band: '#C1FF72',
    bandText: '#14170F',
    legacy: ['#C1FF72'],
  },
];

export const GREY = {
  body: 'rgb(60,60,60)',
  label: 'rgb(80,80,80)',
  meta: 'rgb(100,100,100)',
  note: 'rgb(120,120,120)',
  footLead: 'rgb(140,140,140)',
  footSub: 'rgb(170,170,170)',
  hair: 'rgb(220,220,220)',
} as const;

/** Type sizes in points. */
export const TYPE = { business: 20, number: 16, total: 14, body: 9, note: 8, footLead: 7.5, footSub: 6.5 } as const;

/** An A4 page in millimetres; `hairline` is in points. */
export const PAGE = {
  width: 210,
  height: 297,
  margin: 14,
  rule: 0.5,
  hairline: 0.6,
  cellPadV: 1.8,
  cellPadH: 3,
  badge: 22,
} as const;

/** Widths of the line table's narrow columns, in millimetres. */
export const COLUMNS = { qty: 18, unit: 16, rate: 26, vat: 14, amount: 28 } as const;

export const templateFor = (value?: string | null): Template => (value === 'plain' ? 'plain' : 'band');

/** The scheme that a stored colour names, by its id or by a colour of older settings; else black. */
export function schemeFor(text?: string | null): ColourScheme {
  const wanted = (text ?? '').trim();
  const isOld = (colour: string) => colour.toLowerCase() === wanted.toLowerCase();
  return SCHEMES.find(({ id }) => id === wanted) ?? SCHEMES.find(({ legacy }) => legacy?.some(isOld)) ?? SCHEMES[0];
}

export type DocumentStyle = ReturnType<typeof resolveDocumentStyle>;

export function resolveDocumentStyle(template?: string | null, colour?: string | null) {
  const scheme = schemeFor(colour);
  return {
    template: templateFor(template),
    scheme,
    headerBg: scheme.band ?? scheme.primary,
    headerText: scheme.bandText ?? '#FFFFFF',
    accent: scheme.primary,
    tableHeaderBg: scheme.bg,
    tableHeaderText: scheme.primary,
    totalBg: scheme.bg,
    tableBorder: GREY.hair,
    separator: scheme.primary,
    grey: GREY,
    type: TYPE,
    page: PAGE,
    columns: COLUMNS,
  };
}
