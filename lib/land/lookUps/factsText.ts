import type { LandFacts, LandLayer } from './facts';

export type FactLine = { text: string; source: string };

const GRADE = /^(Predicted land grade|Prime agricultural land|Land grade)[:\s]*/i;

function gradeText({ label }: LandLayer) {
  const grade = label.replace(GRADE, '').replace(/\s*\(.*\)\s*$/s, '');
  return grade ? `${grade} land` : label;
}

/** How a layer reads in few words: the first whose test its key passes says it. */
const SHORT_NAMES: readonly [RegExp, string | ((layer: LandLayer) => string)][] = [
  [/^wa\.nvz$/, 'Whole-Wales pollution rules'],
  [/\.nvz$/, 'NVZ'],
  [/^ni\.nap$/, 'NAP rules'],
  [/sssi/, 'SSSI'],
  [/assi/, 'ASSI'],
  [/alc|prime|landclass/, gradeText],
  [/\.lfa$/, ({ label }) => (/moorland/i.test(label) ? 'LFA, above the Moorland Line' : 'LFA')],
  [/flood/, ({ label }) => /flood zone \d/i.exec(label)?.[0] ?? label],
  [/peat/, ({ label }) => (/deep/i.test(label) ? 'Deep peat' : 'Peaty soil')],
  [/\.sm$/, 'Scheduled monument'],
  [/common|grazings/, 'Common land'],
  [/\.aw$|awi/, 'Ancient woodland'],
  [/phi/, 'Priority habitat'],
  [/spz/, ({ label }) => label.replace('Groundwater Source Protection Zone', 'Source Protection Zone')],
  [/mainriver/, 'Main river'],
  [/\.np$/, ({ label }) => label],
  [/\.nl$|aonb/, 'National Landscape'],
];

function shortName(layer: LandLayer) {
  const name = SHORT_NAMES.find(([key]) => key.test(layer.key))?.[1] ?? layer.label;
  return typeof name === 'string' ? name : name(layer);
}

/** A field's land facts in one short line; null where there are none. */
export function factsLine(facts?: LandFacts | null) {
  if (!facts) return null;
  const names = [...new Set(facts.layers.map(shortName)), facts.terrain?.line];
  return names.filter(Boolean).join(' · ') || null;
}

/** A field's land facts in full, each with the map that it comes from. */
export function factsLines(facts?: LandFacts | null): FactLine[] {
  if (!facts) return [];
  const { layers, terrain } = facts;
  return [
    ...layers.map(({ label, detail, source }) => ({ text: detail ? `${label}: ${detail}` : label, source })),
    ...(terrain ? [{ text: terrain.line, source: terrain.source }] : []),
  ];
}
