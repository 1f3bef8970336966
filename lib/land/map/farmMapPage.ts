import { addDays, todayIso } from '@/lib/base/days';
import { html, type Html, type Piece } from '@/lib/base/html';
import { printout, printedTable } from '@/lib/base/printout';
import { pack } from '@/lib/base/regions';
import { dayAndYear } from '@/lib/base/when';
import { kindText } from '@/lib/land/field/fieldHistory';
import { amber, headRow, words } from '@/lib/records/sheet';
import { areaText } from '@/lib/store/land/areaUnit';
import { buildingTypeOf, capacityText } from '@/lib/store/land/buildings';
import { amountText, detailWords, type FieldEvent } from '@/lib/store/land/fieldEvents';
import { hectaresOf, LAND_USES, nameLeftIn, type FieldRecord } from '@/lib/store/land/fields';
import { hazardsOf } from '@/lib/store/land/hazards';
import { PICTURE_MM, type Written } from './printedPicture';
import { LINE, type Word } from './printedWords';

/** The map that a farm-assurance assessor asks for, and the tables that go with it. */
export type FarmMapContent = {
  /** The name at the head. */
  farm: string;
  cph?: string | null;
  /** The picture of the map, as a data URL. */
  image?: string | null;
  /** What is written on it. */
  written?: Written | null;
  fields: readonly FieldRecord[];
  buildings?: readonly FieldRecord[] | null;
  events: readonly FieldEvent[];
};

const CHECK = amber('— check');
const WATER = /stream|ditch|river|pond|water|spring|well|borehole/i;
const SPREAD: readonly string[] = ['fertiliser', 'slurry', 'muck', 'spray', 'lime'];

const CSS = `body { font: 9pt -apple-system, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; color: #14170f }
h1 { font-size: 17pt; margin: 0 0 1mm; overflow-wrap: anywhere }
h2 { font-size: 11pt; margin: 0 }
p { margin: 0 }
.map { position: relative; height: ${PICTURE_MM.high}mm; margin-top: 4mm }
.map > * { position: absolute; width: 100%; height: 100%; object-fit: cover; border-radius: 3mm }
.map text { font-family: Arial, Helvetica, sans-serif; font-weight: bold; text-anchor: middle; fill: #fff; stroke: #111; stroke-width: 0.2em; stroke-linejoin: round; paint-order: stroke }
table { width: 100%; border-collapse: collapse; margin-top: 5mm }
th, td { border: 0.4pt solid #c9cec1; padding: 1.2mm 1.4mm; text-align: left; vertical-align: top }
th { font-size: 7.5pt; text-transform: uppercase; background: #f0f1ee }
.title th { border: 0; padding: 0 0 1.5mm; text-transform: none; background: none }
.amber { font-weight: bold; color: #b26a00 }
.long { overflow-wrap: anywhere }
.ref { font: 7.5pt ui-monospace, Menlo, Consolas, monospace; color: #5a6152 }
.end { border-top: 0.4pt solid #c9cec1; margin-top: 5mm; padding-top: 2mm; font-size: 7.5pt; color: #5a6152 }`;

export function farmMapHtml(content: FarmMapContent, today = todayIso()) {
  const { farm, cph, image, written, fields, buildings, events } = content;
  const title = `Farm map — ${farm}`;
  const facts = [
    cph && `CPH ${cph}`,
    `${fields.length} fields`,
    areaText(hectaresOf(fields)),
    `made ${dayAndYear(today)} with Tavrel`,
  ];
  const nameOf = new Map(fields.map(({ id, name }) => [id, name]));
  const since = addDays(today, -365);
  const spread = events
    .filter(({ kind, happenedOn }) => SPREAD.includes(kind) && happenedOn >= since)
    .sort((one, other) => other.happenedOn.localeCompare(one.happenedOn));
  return printout({
    title,
    margin: 12,
    css: CSS,
    body: html`
      <h1>${title}</h1>
      <p>${facts.filter(Boolean).join(' · ')}</p>
      ${image && html`<div class="map"><img src="${image}" alt="" />${written && writing(written)}</div>`}
      ${table(
        'Fields',
        ['Field', 'Area', 'Use / crop', 'Soil', 'Water near it', 'Hazards', 'Holding'],
        fields.map((field) => fieldCells(field, cph)),
        'No fields yet.',
      )}
      ${table(
        'Buildings and stores',
        ['Name', 'What it is', 'Holds', 'Watch out', 'Notes'],
        (buildings ?? []).map(buildingCells),
        amber('— none on the map yet: add sheds, slurry stores, clamps, fuel and chemical stores'),
      )}
      ${table(
        'Fertiliser, manure and spray — last 12 months',
        ['Date', 'Field', 'What', 'Product', 'Rate / amount', 'Who', 'Why / note'],
        spread.map((event) => spreadCells(event, nameOf.get(event.fieldId) ?? nameLeftIn(event))),
        'Nothing recorded in the last 12 months.',
      )}
      <p class="end">
        ${pack().livestock.assurance.name}'s farm map should also show every watercourse, ditch and pond, springs, wells
        and boreholes (and a neighbour's within 50 m), and high pollution-risk areas. Where a line says ${CHECK}, mark
        it on this map by hand before an assessment. Outlines: drawn on the farm, from the RPA, or from Fields of The
        World (CC BY 4.0). Map pictures: © Mapbox, © Maxar.
      </p>
    `,
  });
}

/** The words over the picture, cut off as it is. */
const writing = ({ size, words }: Written) =>
  html`<svg viewBox="0 0 ${size.join(' ')}" preserveAspectRatio="xMidYMid slice">${words.map(writtenWord)}</svg>`;

function writtenWord({ lines, at: [x, y], size }: Word) {
  const baseline = (line: number) => y + (line - (lines.length - 1) / 2) * LINE * size + 0.36 * size;
  return html`<text font-size="${size.toFixed(2)}">
    ${lines.map((line, i) => html`<tspan x="${x.toFixed(1)}" y="${baseline(i).toFixed(1)}">${line}</tspan>`)}
  </text>`;
}

/** Its title stands in the table's head: it is never left alone at the foot of a sheet, and stands on each. */
function table(title: string, columns: readonly string[], rows: readonly Piece[][], empty: Piece) {
  const head = html`<tr class="title">
      <th colspan="${columns.length}"><h2>${title}</h2></th>
    </tr>
    ${headRow(columns)}`;
  const none = html`<tr>
    <td colspan="${columns.length}">${empty}</td>
  </tr>`;
  return printedTable(head, rows.length ? rows.map(row) : [none]);
}

const row = (cells: readonly Piece[]) =>
  html`<tr>
    ${cells.map((cell) => html`<td>${typeof cell === 'string' ? words(cell) : cell}</td>`)}
  </tr>`;

const named = (name: string): Html => html`<b>${words(name)}</b>`;
const below = (piece: Piece): Piece => piece && [html`<br />`, piece];

function fieldCells(field: FieldRecord, farmCph?: string | null): Piece[] {
  const hazards = hazardsOf(field);
  const water = hazards.filter((label) => WATER.test(label));
  const use = LAND_USES.find(({ key }) => key === field.landUse)?.label ?? '';
  return [
    [named(field.name), below(field.parcelRef && html`<span class="ref">${field.parcelRef}</span>`)],
    areaText(field.areaHa),
    [use, below(field.crop && words(field.crop))],
    field.soil,
    water.length ? water.join('; ') : CHECK,
    hazards.filter((label) => !WATER.test(label)).join('; '),
    field.cph || farmCph,
  ];
}

const buildingCells = (building: FieldRecord): Piece[] => [
  named(building.name),
  buildingTypeOf(building.buildingType).label,
  capacityText(building),
  hazardsOf(building).join('; '),
  building.notes,
];

function spreadCells(event: FieldEvent, field: string): Piece[] {
  const { rate, operator, reason } = detailWords(event);
  return [
    dayAndYear(event.happenedOn),
    field,
    kindText(event),
    event.product,
    amountText(event) || rate,
    operator,
    [reason, event.note].filter(Boolean).join(' · '),
  ];
}
