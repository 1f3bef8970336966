import { expect, test } from 'vitest';
import { jobLines } from '@/lib/land/jobs/jobLines';
import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldJob } from '@/lib/store/land/fieldJobs';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { JobReply } from '@/lib/store/land/jobReplies';
import type { GrazingStay } from '@/lib/store/land/whereStock';
import type { Recorded } from './mapRecords';
import { buildingLine, fieldLines, slurryLine } from './placeWords';

const field = (id: string, more: Partial<FieldRecord> = {}) => ({ id, name: id, areaHa: 4, ...more }) as FieldRecord;
const building = (more: Partial<FieldRecord>) => field('Shed', { kind: 'building', capacityUnit: null, ...more });
const groups = [
  { key: 'Breeding', label: 'Breeding', kind: 'cattle' as const, count: 60 },
  { key: 'Calf', label: 'Calf', kind: 'cattle' as const, count: 12 },
];
const known = (context: Partial<BadgeContext>, events: Partial<FieldEvent>[] = []) =>
  ({ context: { groups, stays: [], cuts: [], factor: 1, rain48: null, ...context }, events }) as unknown as Recorded;
const housed = known({
  stays: [
    { groupKey: 'Calf', fieldId: 'Shed', headCount: 12, outOn: null },
    { groupKey: 'Breeding', fieldId: 'Shed', headCount: 40, outOn: null },
  ] as GrazingStay[],
});

test.each<[Partial<FieldRecord>, Recorded | undefined, string]>([
  [{ buildingType: 'cattle_shed', capacity: 80 }, housed, 'Cattle shed · Breeding 40, Calf 12'],
  [{ buildingType: 'cattle_shed', capacity: 80 }, known({}), 'Cattle shed · Empty'],
  [{ buildingType: 'cattle_shed', capacity: 80 }, undefined, 'Cattle shed · holds 80 head'],
  [{ buildingType: 'lagoon', capacity: 1200 }, housed, 'Lagoon · holds 1,200 m³'],
  [{ buildingType: 'workshop', capacity: null }, housed, 'Workshop / machinery'],
])('a building of %o', (more, recorded, line) => expect(buildingLine(building(more), recorded)).toBe(line));

test('a field tells its size, its use, how it is grazed and, where that is asked for, whether it wants lime', () => {
  const soil = { fieldId: 'Top', kind: 'soil_test', happenedOn: '2026-03-01', details: '{"ph":5.1}' } as const;
  const recorded = known({}, [soil]);
  const top = field('Top', { landUse: 'crop', crop: 'Maize' });
  const lines = [
    '9.9 ac (4.00 ha) · Crop · Maize',
    'No grazing on record yet. Move a group in or out to start its clock.',
  ];
  expect(fieldLines(top, {}, recorded)).toEqual(lines);
  expect(fieldLines(top, {}, recorded, true)).toEqual([
    ...lines,
    expect.stringMatching(/^Soil pH 5.1 .* It needs lime/),
  ]);
});

test.each<[number, string, boolean]>([
  [300, 'Slurry: about 7 months of room left', false],
  [200, 'Slurry: about 4 months of room left', true],
  [60, 'Slurry: about 1 month of room left', true],
])('%d m³ of room for slurry', (capacity, text, isShort) => {
  const shed = building({ buildingType: 'cattle_shed' });
  const store = field('Store', { kind: 'building', buildingType: 'slurry_store', capacity, fillPct: 0 });
  expect(slurryLine({ fields: [], buildings: [shed, store] }, housed.context)).toEqual({ text, isShort });
  expect(slurryLine({ fields: [], buildings: [store] }, housed.context)).toBeNull();
});

test.each<[Partial<FieldJob>, Partial<JobReply> | undefined, string, string]>([
  [
    { fieldIds: '["Top","gone"]', contractorName: 'J. Probert' },
    undefined,
    'Hedge cutting · Top, ?',
    'J. Probert · Not sent',
  ],
  [{ fieldIds: '[]', sentAt: '2027-01-01' }, undefined, 'Hedge cutting', 'Sent'],
  [{ fieldIds: '["Top"]', sentAt: '2027-01-01' }, { status: 'cant' }, 'Hedge cutting · Top', 'Can’t do it'],
])('a job %o, answered %o', (more, reply, title, sub) => {
  const job = { task: 'hedge', details: null, ...more } as FieldJob;
  expect(jobLines(job, [field('Top')], reply as JobReply)).toEqual({ title, sub });
});
