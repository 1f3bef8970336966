import { jobRef } from '@/lib/store/land/fieldJobs';
import { measure, type Point } from '@/lib/store/land/outlines';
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
/** A hillside in Herefordshire. */
const WEST = -2.984;
const SOUTH = 52.193;
/** The size of a field in degrees: some 240 metres each way. */
const WIDE = 0.0035;
const HIGH = 0.0022;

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
      hazards: i % 5 ? null : JSON.stringify(['Overhead power line']),
      createdAt: writtenOn(ago(1200)),
    });
    const work = (
      kind: string,
      back: number,
      more: { crop?: string; product?: string; amount?: number; amountUnit?: string },
    ) =>
      add('field_events', { id: id(), fieldId, kind, happenedOn: ago(back), ...more, createdAt: writtenOn(ago(back)) });
    for (let year = 0; year < 3; year++) {
      const back = year * 365 + whole(5, 60);
      if (crop) {
        const grown = year ? pick(CROPS) : crop;
        work('sown', back + 200, { crop: grown });
        work('spray', back + 60, { product: 'Glyphosate 360 g/l', amount: 3, amountUnit: 'l/ha' });
        work('harvest', back, { crop: grown, amount: whole(15, 45), amountUnit: 'tonnes' });
      } else work(landUse === 'silage' ? 'cut' : 'topped', back, {});
      work('fertiliser', back + 90, { product: '27N 5.5S', amount: 125, amountUnit: 'kg/ha' });
    }
  }
  makeBuildings(maker);
  makeGrazing(maker);
  makeJobs(maker);
  for (const [kind, product] of Object.entries({
    seed: 'Wheat, C2',
    fertiliser: '27N 5.5S',
    spray: 'Glyphosate 360 g/l',
  }))
    for (let back = 40; back < 1000; back += 365)
      add('crop_inputs', {
        id: id(),
        kind,
        product,
        purchasedAt: ago(back),
        quantity: kind === 'spray' ? '20 l' : '6 tonnes',
        supplier: 'Severn Agronomy',
        source: 'hand',
        confirmed: 1,
        createdAt: writtenOn(ago(back)),
      });
}

function makeBuildings({ add, ago, cattle, id }: Maker) {
  const createdAt = writtenOn(ago(1200));
  const shed = { buildingType: 'cattle_shed', capacity: cattle, capacityUnit: 'head' };
  const store = { buildingType: 'slurry_store', capacity: cattle * 12, capacityUnit: 'm³', fillPct: 65 };
  add('fields', { id: id(), name: 'Cattle shed', kind: 'building', ...shed, createdAt });
  add('fields', { id: id(), name: 'Slurry store', kind: 'building', ...store, createdAt });
}

/** Each group has moved on every few weeks, and stands in a field now. */
function makeGrazing({ add, ago, id, pick, rows, whole }: Maker) {
  const grass = rows.fields.filter(({ landUse }) => landUse === 'grazing');
  const heads = new Map<string, number>();
  for (const { species, status, groupName } of rows.animals)
    if (species === 'cattle' && status === 'on_farm' && groupName !== 'Calf')
      heads.set(`cattle:${groupName}`, (heads.get(`cattle:${groupName}`) ?? 0) + 1);
  for (const flock of rows.flock) heads.set(`flock:${flock.id}`, flock.headCount);
  for (const [groupKey, headCount] of heads)
    for (let out: number | null = null, back = whole(2, 20); back < 500; out = back, back += whole(8, 25))
      add('grazing', {
        id: id(),
        fieldId: pick(grass).id,
        groupKey,
        headCount,
        inOn: ago(back),
        outOn: out === null ? null : ago(out),
        createdAt: writtenOn(ago(back)),
      });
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
      details: '{}',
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
