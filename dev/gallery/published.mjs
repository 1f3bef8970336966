// Writes ui/publishedPaths.ts: the pictures that the app takes from the published icon set, at their regular weight.
// The set's own components carry five more weights of each into the app.
import { readFileSync, writeFileSync } from 'node:fs';

const PICTURES = {
  farm: 'House',
  cow: 'Cow',
  pound: 'CurrencyGbp',
  clipboard: 'ClipboardText',
  syringe: 'Syringe',
  receipt: 'Receipt',
  calendar: 'CalendarBlank',
  mic: 'Microphone',
  camera: 'Camera',
  barn: 'Barn',
  handshake: 'Handshake',
  tovo: 'ChatCircleText',
  scale: 'Scales',
  ledger: 'BookOpen',
  invoice: 'Invoice',
  envelope: 'Envelope',
  passport: 'IdentificationCard',
  tractor: 'Tractor',
  clock: 'Clock',
  rota: 'CalendarDots',
  signpost: 'Signpost',
  checklist: 'ListChecks',
  folder: 'Folder',
  calculator: 'Calculator',
  bottle: 'Pill',
  document: 'FileText',
  phone: 'DeviceMobile',
  cloud: 'Cloud',
  tick: 'Check',
  search: 'MagnifyingGlass',
  cross: 'X',
  plus: 'Plus',
  import: 'TrayArrowDown',
};

const rows = Object.entries(PICTURES).map(([name, picture]) => {
  const source = readFileSync(`node_modules/phosphor-react-native/src/defs/${picture}.tsx`, 'utf8');
  const drawing = /'regular',\s*<>([\s\S]*?)<\/>/.exec(source)?.[1] ?? '';
  const paths = [...drawing.matchAll(/<Path\s+d="([^"]+)"\s*\/>/g)];
  if (paths.length !== 1 || drawing.replace(paths[0][0], '').trim()) throw new Error(`${picture} isn't one plain path`);
  return `  ${name}: '${paths[0][1]}',`;
});
writeFileSync(
  'ui/publishedPaths.ts',
  `// Written by dev/gallery/published.mjs from Phosphor Icons, regular weight, on a 256-unit grid.
// MIT License, Copyright (c) 2020-2024 Phosphor Icons, Copyright (c) 2020 Dustin Do.
export const PUBLISHED = {
${rows.join('\n')}
} as const;
`,
);
