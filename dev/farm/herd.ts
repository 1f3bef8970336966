import { animalLabel } from '@/lib/store/herd/animals';
import { writtenOn, type Maker } from './maker';
import { treatAnimal } from './medicines';
import { ourTag, sheepTag, tagOf } from './tags';

const BEEF = ['AAX', 'LIMX', 'LIMX', 'SIMX', 'HEX', 'CHX', 'AA', 'BRBX'] as const;
const MARKETS = [
  'Hereford Market',
  'Ludlow Market',
  'Worcester Market',
  'T. Gwilliam & Son',
  'Wye Valley Meats',
] as const;
const CAUSES = ['Died on farm', 'Bloat', 'Pneumonia', 'Found dead in the morning'] as const;
/** Years that the records go back. */
const YEARS = 8;

type Life = {
  /** Days since it was born. */
  age: number;
  /** Days since it left; nothing while it is here. */
  left?: number;
  sex: 'male' | 'female';
  breed: string;
  breeding?: boolean;
  entire?: boolean;
  dead?: boolean;
  /** Whether the passport was asked for, where that isn't left to chance. */
  applied?: boolean;
};

/** What a farm of any size has due now: passports, a bull near 16 months, one for beef near 30, reports. */
const DUE: readonly Life[] = [
  { age: 2, sex: 'female', breed: 'LIMX', applied: false },
  { age: 24, sex: 'male', breed: 'AAX', applied: false },
  { age: 31, sex: 'female', breed: 'SIMX', applied: false },
  { age: 478, sex: 'male', breed: 'LIM', entire: true },
  { age: 905, sex: 'male', breed: 'HEX' },
  { age: 620, left: 1, sex: 'male', breed: 'CHX', dead: false },
  { age: 40, left: 2, sex: 'female', breed: 'AAX', dead: true },
];

/** All cattle that were ever on the farm, eight for each one here now, with their histories and reports. */
export function makeHerd(maker: Maker) {
  const { cattle, chance, whole, pick } = maker;
  const lives: Life[] = [...DUE];
  const cows = Math.round(cattle * 0.4);
  const here = cattle - DUE.filter(({ left }) => left === undefined).length;
  for (let i = 0; i < here; i++) {
    if (i < cows)
      lives.push({ age: whole(900, 3300), sex: 'female', breed: i % 4 ? pick(BEEF) : 'HOL', breeding: true });
    else if (i < cows + Math.max(1, cattle / 50))
      lives.push({ age: whole(800, 2000), sex: 'male', breed: pick(['AA', 'LIM', 'CH']), breeding: true });
    else {
      // Calves of this spring, and the followers; a few are near 30 months.
      const age = chance() < 0.3 ? whole(0, 60) : chance() < 0.03 ? whole(890, 930) : whole(60, 800);
      lives.push({ age, sex: chance() < 0.5 ? 'male' : 'female', breed: pick(BEEF) });
    }
  }
  while (lives.length < cattle * 8) {
    const left = whole(1, YEARS * 365);
    const breeding = chance() < 0.15;
    const age = left + (breeding ? whole(1500, 3500) : whole(60, 900));
    lives.push({ age, left, sex: breeding || chance() < 0.5 ? 'female' : 'male', breed: pick(BEEF), breeding });
  }
  lives.sort((a, b) => b.age - a.age); // tag numbers rise in the order of birth
  const dams: Dam[] = [];
  lives.forEach((life, number) => addLife(maker, life, number + 1, dams));
  addSheep(maker);
}

/** A cow on the register that could be a later calf's mother. */
type Dam = { id: string; tag: string; age: number; left: number; calved: boolean };

/** One that was old enough and still here at the birth. */
function damOf({ pick }: Maker, dams: Dam[], age: number) {
  for (let tries = 0; dams.length && tries < 20; tries++) {
    const dam = pick(dams);
    if (dam.age > age + 700 && dam.left < age) return dam;
  }
  return undefined;
}

function addLife(maker: Maker, life: Life, number: number, dams: Dam[]) {
  const { age, left, sex, breed, breeding } = life;
  const { add, ago, chance, whole, pick } = maker;
  const id = maker.id();
  const bought = chance() < 0.12 && age - (left ?? 0) > 250;
  const arrived = bought ? whole(left ?? 0, age - 200) : undefined;
  const tag = age < 4 && chance() < 0.5 ? '' : bought ? tagOf(pick([224871, 301556, 562093]), number) : ourTag(number);
  const dam = damOf(maker, dams, age);
  const damTag = dam?.tag ?? ourTag(90_000 + whole(1, 999)); // for the first of the herd, one from before the records
  if (breeding && sex === 'female') dams.push({ id, tag, age, left: left ?? 0, calved: false });
  const dead = life.dead ?? (left !== undefined && chance() < 0.05);
  const days = age - (left ?? 0);
  const entire = life.entire ?? (!breeding && chance() < 0.06);
  const dob = ago(age);
  const firstDay = arrived ?? age;
  add('animals', {
    id,
    tag,
    species: 'cattle',
    sex,
    dob,
    breed,
    damTag: bought ? null : damTag,
    status: left === undefined ? 'on_farm' : dead ? 'dead' : 'moved_off',
    // Most passports are asked for in the second or third week, some late.
    passportAppliedAt:
      (life.applied ?? (age > 40 || chance() < age / 45)) ? ago(Math.max(left ?? 0, age - whole(7, 20))) : null,
    createdAt: writtenOn(ago(firstDay)),
    groupName: breeding ? 'Breeding' : groupAt(days, sex),
    maleType: sex === 'female' || (days < 90 && chance() < 0.5) ? null : breeding || entire ? 'bull' : 'steer',
    femaleType: sex === 'male' ? null : breeding ? 'cow' : 'heifer',
    arrivedOn: arrived === undefined ? null : ago(arrived),
    cameAssured: bought ? 1 : null,
    purchasePrice: bought ? whole(300, 1400) : null,
  });

  const event = (type: string, back: number, details: string, animalId = id) =>
    add('events', {
      id: maker.id(),
      animalId,
      type,
      happenedAt: ago(back),
      details,
      createdAt: writtenOn(ago(back)),
    });
  const report = (kind: string, back: number, place: string | null) => {
    const reported = back > 2;
    const gone = kind === 'death' && back > 5;
    add('reports', {
      id: maker.id(),
      animalId: id,
      animalTag: animalLabel({ tag, damTag }),
      kind,
      happenedAt: ago(back),
      place,
      dueDate: ago(back - (kind === 'death' ? 7 : 3)),
      reportedAt: reported ? ago(Math.max(0, back - 1)) : null,
      createdAt: writtenOn(ago(back)),
      collector: gone ? 'Marches Fallen Stock' : null,
      consignmentNo: gone ? `MF${whole(10000, 99999)}` : null,
      collectedAt: gone ? ago(back - 1) : null,
      passportReturnedAt: gone ? ago(back - 4) : null,
    });
  };

  if (arrived === undefined) {
    event('birth', age, `Born — dam ${damTag}`);
    if (dam && !dam.calved) {
      dam.calved = true;
      event('note', age, `${damTag} calved — now a cow, moved into Breeding`, dam.id);
    }
  } else {
    const from = pick(MARKETS);
    event('movement_on', arrived, `Moved on from ${from}`);
    report('movement_on', arrived, from);
  }
  for (const [month, group] of [
    [2, 'Youngstock'],
    [12, 'Store cattle'],
  ] as const)
    if (!breeding && days > month * 31 && firstDay === age && chance() < 0.75)
      event('group_move', age - month * 31, `${tag} hit ${month} months — moved into ${group}`);
  for (let weighed = whole(0, 200), i = 0; weighed < days && i < 3; weighed += whole(60, 180), i++)
    if (age - weighed <= firstDay) event('weight', age - weighed, `Weighed — ${Math.round(42 + weighed * 0.95)}kg`);
  // Few are treated in their first weeks.
  for (let i = days < 60 && chance() < 0.8 ? 0 : chance() < 0.35 ? 3 : 2; i > 0; i--)
    treatAnimal(maker, { id, tag, milk: breed === 'HOL' }, whole(left ?? 0, firstDay));
  if (left === undefined) return;
  if (dead) {
    event('death', left, pick(CAUSES));
    report('death', left, null);
  } else {
    const to = pick(MARKETS);
    event('movement_off', left, `Moved off to ${to}`);
    report('movement_off', left, to);
  }
}

const groupAt = (days: number, sex: string) =>
  days < 56 ? 'Calf' : days < 366 ? 'Youngstock' : days < 550 || sex === 'female' ? 'Store cattle' : 'Finishers';

/** The flock: groups kept by head count, and the pedigree sheep one by one. */
function addSheep(maker: Maker) {
  const { add, ago, cattle, whole } = maker;
  const groups = { 'Breeding ewes': 3, Lambs: 4, 'Ewe lambs': 0.7, 'Cull ewes': 0.2 };
  for (const [name, share] of Object.entries(groups))
    add('flock', { id: maker.id(), name, headCount: Math.round(cattle * share), createdAt: writtenOn(ago(900)) });
  for (let i = 1; i <= Math.max(4, cattle / 20); i++) {
    const age = whole(400, 1800);
    add('animals', {
      id: maker.id(),
      tag: sheepTag(i),
      species: 'sheep',
      sex: i % 4 ? 'female' : 'male',
      dob: ago(age),
      breed: 'Texel',
      status: 'on_farm',
      groupName: i % 4 ? 'Breeding ewes' : 'Rams',
      createdAt: writtenOn(ago(age)),
    });
  }
}
