import type { FieldEventDetails } from '@/lib/store/land/fieldEvents';
import { jobRef } from '@/lib/store/land/fieldJobs';
import type { HazardItem } from '@/lib/store/land/hazards';
import { taskOf } from '@/lib/store/land/jobTasks';
import { measure, polygonOf, type Point } from '@/lib/store/land/outlines';
import { writtenOn, type Maker } from './maker';

const FIRST = [
  'Long',
  'Far',
  'Near',
  'Upper',
  'Lower',
  'Church',
  'Mill',
  'Oak',
  'Barn',
  'Brook',
  'Stony',
  'Great',
] as const;
const SECOND = ['Meadow', 'Acre', 'Bank', 'Piece', 'Leasow', 'Close', 'Orchard', 'Ground', 'Croft', 'Hill'] as const;
const CROPS = ['Winter wheat', 'Winter barley', 'Spring barley', 'Maize', 'Oilseed rape', 'Fodder beet'] as const;
const SOILS = ['Heavy (clay)', 'Medium (loam)', 'Medium (loam)', 'Light (sandy)'] as const;
const INPUTS = [
  {
    kind: 'seed',
    product: 'Certified seed',
    quantity: '6 tonnes',
    crop: 'Winter wheat',
    variety: 'C2',
    treatment: 'Fludioxonil',
  },
  { kind: 'fertiliser', product: '27N 5.5S', quantity: '6 tonnes', analysis: '27-0-0 + 13.7 SO3' },
  { kind: 'spray', product: 'Glyphosate 360 g/l', quantity: '20 l', mapp: '12345', actives: 'Glyphosate' },
] as const;
/** A hillside in Herefordshire. */
const WEST = -2.984;
const SOUTH = 52.193;
/** The size of a field in degrees: some 240 metres each way. */
const WIDE = 0.0035;
const HIGH = 0.0022;

/** A power line from corner to corner, and a trough in the middle. */
function hazardsOn([start, , end]: readonly Point[]): HazardItem[] {
  if (!start || !end) return [];
  const middle: Point = [(start[0] + end[0]) / 2, (start[1] + end[1]) / 2];
  return [
    { label: 'Overhead power line', kind: 'power', line: [start, end] },
    { label: 'Trough', kind: 'trough', at: middle },
  ];
}

/** Fields side by side with shared hedges, a shed and a slurry store, and what was done on them in three years. */
export function makeLand(maker: Maker) {
  const { add, ago, cattle, chance, id, pick, whole } = maker;
  const count = Math.max(12, Math.round(cattle / 10));
  const across = Math.ceil(Math.sqrt(count));
  const bend = () => (chance() - 0.5) * 0.4;
  const corners = Array.from({ length: across + 1 }, (_, y) =>
    Array.from({ length: across + 1 }, (_, x): Point => [WEST + (x + bend()) * WIDE, SOUTH + (y + bend()) * HIGH]),
  );
  for (let i = 0; i < count; i++) {
    const [x, y] = [i % across, Math.floor(i / across)];
    const ring = [corners[y]![x]!, corners[y]![x + 1]!, corners[y + 1]![x + 1]!, corners[y + 1]![x]!, corners[y]![x]!];
    const geometry = { type: 'Polygon' as const, coordinates: [ring] };
    const round = Math.floor(i / (FIRST.length * SECOND.length));
    const name = `${FIRST[i % FIRST.length]} ${SECOND[(i + Math.floor(i / 60)) % SECOND.length]}${round ? ` ${round + 1}` : ''}`;
    const landUse = i % 4 === 0 ? 'crop' : i % 4 === 1 ? 'silage' : 'grazing';
    const fieldId = id();
    const crop = landUse === 'crop' ? pick(CROPS) : null;
    add('fields', {
      id: fieldId,
      name,
      geometry: JSON.stringify(geometry),
      ...measure(geometry),
      source: 'drawn',
      landUse,
      soil: pick(SOILS),
      crop,
      hazards: i % 5 ? null : JSON.stringify(hazardsOn(ring)),
      createdAt: writtenOn(ago(1200)),
    });
    const work = (
      kind: string,
      back: number,
      more: { crop?: string; product?: string; amount?: number; amountUnit?: string },
      details?: FieldEventDetails,
    ) =>
      add('field_events', {
        id: id(),
        fieldId,
        kind,
        happenedOn: ago(back),
        ...more,
        details: details ? JSON.stringify(details) : null,
        createdAt: writtenOn(ago(back)),
      });
    for (let year = 0; year < 3; year++) {
      const back = year * 365 + whole(5, 60);
      if (crop) {
        const grown = year ? pick(CROPS) : crop;
        work('sown', back + 200, { crop: grown, product: 'Certified seed' });
        const how = { rate: '3 L/ha', water: '200 L/ha', operator: 'Tom Weaver', reason: 'Couch', weather: null };
        work('spray', back + 60, { product: 'Glyphosate 360 g/l, MAPP 12345' }, how);
        work('harvest', back, { crop: grown, amount: whole(50, 95) / 10, amountUnit: 't/ha' });
      } else if (landUse === 'silage') work('cut', back, { amount: whole(20, 60), amountUnit: 'bales' });
      else work('topped', back, {});
      const spread = { rate: '125 kg/ha', water: null, operator: 'Tom Weaver', reason: null, weather: null };
      work('fertiliser', back + 90, { product: '27N 5.5S', amount: 125, amountUnit: 'kg/ha' }, spread);
      if (!year) work('soil_test', back + 150, {}, { ph: whole(56, 70) / 10, p: '2', k: '2-', mg: '2' });
    }
  }
  makeBuildings(maker);
  makeGrazing(maker);
  makeJobs(maker);
  for (const input of INPUTS)
    for (let back = 40; back < 1000; back += 365)
      add('crop_inputs', {
        id: id(),
        ...input,
        batch: `L${whole(1000, 9999)}`,
        purchasedAt: ago(back),
        supplier: 'Severn Agronomy',
        source: 'hand',
        confirmed: 1,
        createdAt: writtenOn(ago(back)),
      });
}

/** The yard lies under the hillside. */
function makeBuildings({ add, ago, cattle, id }: Maker) {
  const shed = { name: 'Cattle shed', buildingType: 'cattle_shed', capacity: cattle, capacityUnit: 'head' };
  const store = { buildingType: 'slurry_store', capacity: cattle * 12, capacityUnit: 'm³', fillPct: 65 };
  [shed, { name: 'Slurry store', ...store }].forEach((building, i) => {
    const [west, south] = [WEST + i * 0.001, SOUTH - 0.0012];
    const [east, north] = [west + 0.0008, south + 0.0004];
    const outline = polygonOf([
      [west, south],
      [east, south],
      [east, north],
      [west, north],
    ]);
    const shape = { geometry: JSON.stringify(outline), ...measure(outline), source: 'drawn' };
    add('fields', { id: id(), kind: 'building', ...building, ...shape, createdAt: writtenOn(ago(1200)) });
  });
}

/** Each group has moved on every few weeks, and stands in a field now. */
function makeGrazing({ add, ago, id, pick, rows, whole }: Maker) {
  const grass = rows.fields.filter(({ landUse }) => landUse === 'grazing');
  const groups = new Map<string, { label: string; count: number }>();
  for (const { species, status, groupName } of rows.animals)
    if (species === 'cattle' && status === 'on_farm' && groupName && groupName !== 'Calf') {
      const key = `cattle:${groupName}`;
      groups.set(key, { label: groupName, count: (groups.get(key)?.count ?? 0) + 1 });
    }
  for (const { id: flockId, name, headCount = 0 } of rows.flock)
    groups.set(`flock:${flockId}`, { label: name, count: headCount });

  for (const [group, { label, count }] of groups)
    for (let out: number | null = null, back = whole(2, 20); back < 500; out = back, back += whole(8, 25)) {
      const fieldId = pick(grass).id;
      const note = (day: number, words: string, details: FieldEventDetails) =>
        add('field_events', {
          id: id(),
          fieldId,
          kind: 'grazed',
          happenedOn: ago(day),
          amount: count,
          amountUnit: 'head',
          details: JSON.stringify({ group, ...details }),
          note: words,
          createdAt: writtenOn(ago(day)),
        });
      const stay = { inOn: ago(back), outOn: out === null ? null : ago(out), createdAt: writtenOn(ago(back)) };
      add('grazing', { id: id(), fieldId, groupKey: group, headCount: count, ...stay });
      note(back, `${count} ${label} went in`, { in: true, grass: null });
      if (out !== null) note(out, `${label} came out after ${back - out} days`, { out: true, days: back - out });
    }
}

function makeJobs({ add, ago, id, pick, rows }: Maker) {
  const tasks = ['hedge', 'baling', 'slurry', 'spraying', 'drilling'] as const;
  tasks.forEach((task, i) => {
    const jobId = id();
    const sent = 12 + i * 40;
    add('field_jobs', {
      id: jobId,
      ref: jobRef(tasks.length - i),
      fieldIds: JSON.stringify([pick(rows.fields).id]),
      task,
      details: JSON.stringify({
        typed: true,
        what: taskOf(task).label,
        contactName: 'Tom Weaver',
        price: 'As last year',
      }),
      dueFrom: ago(sent - 3),
      dueTo: ago(sent - 14),
      contractorName: 'J. Probert',
      contractorPhone: '07700 900123',
      sentVia: 'whatsapp',
      sentAt: writtenOn(ago(sent)),
      createdAt: writtenOn(ago(sent)),
    });
    if (i) add('job_replies', { id: id(), jobId, status: 'done', at: writtenOn(ago(sent - 5)), seen: 0 });
  });
}
