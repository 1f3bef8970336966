import { writtenOn, type Maker } from './maker';

type Medicine = {
  product: string;
  dose: string;
  reason: string;
  meat: number;
  milk?: number;
  /** Left out where the farmer wasn't asked yet. */
  antibiotic?: boolean;
  redose?: number;
};

const CATTLE: readonly Medicine[] = [
  { product: 'Oxytetracycline 20% LA', dose: '25 ml', reason: 'Pneumonia', meat: 31, milk: 10, antibiotic: true },
  {
    product: 'Procaine penicillin 300 mg/ml',
    dose: '12 ml',
    reason: 'Foot infection',
    meat: 10,
    milk: 4,
    antibiotic: true,
  },
  { product: 'Florfenicol 300 mg/ml', dose: '20 ml', reason: 'Pneumonia', meat: 37, antibiotic: true },
  { product: 'Amoxicillin 150 mg/ml', dose: '15 ml', reason: 'Joint ill', meat: 18, milk: 3, antibiotic: true },
  { product: 'Meloxicam 20 mg/ml', dose: '10 ml', reason: 'Lameness', meat: 15, milk: 5 },
  { product: 'Ivermectin pour-on 5 mg/ml', dose: '40 ml', reason: 'Worms and lice', meat: 28, antibiotic: false },
  { product: 'Eprinomectin pour-on 5 mg/ml', dose: '50 ml', reason: 'Worms', meat: 15, milk: 0, antibiotic: false },
  { product: 'Triclabendazole 10% drench', dose: '60 ml', reason: 'Fluke', meat: 56 },
  { product: 'Clostridial vaccine', dose: '2 ml', reason: 'Vaccination', meat: 0, milk: 0, redose: 28 },
  { product: 'Calcium borogluconate 40%', dose: '400 ml', reason: 'Milk fever', meat: 0, milk: 0 },
];

const SHEEP: readonly Medicine[] = [
  { product: 'Levamisole 7.5% drench', dose: '5 ml each', reason: 'Worms', meat: 20 },
  { product: 'Closantel 5% drench', dose: '8 ml each', reason: 'Fluke', meat: 42 },
  { product: 'Clostridial vaccine', dose: '2 ml each', reason: 'Vaccination', meat: 0, redose: 28 },
];

const GIVERS = ['Tom Weaver', 'Ann Weaver', 'Marches Vets'] as const;

const lineOf = (maker: Maker, medicine: Medicine, back: number) => ({
  id: maker.id(),
  product: medicine.product,
  batch: `B${maker.whole(1000, 9999)}`,
  dose: medicine.dose,
  treatedAt: maker.ago(back),
  withdrawalDays: medicine.meat,
  withdrawalEnd: maker.ago(back - medicine.meat),
  createdAt: writtenOn(maker.ago(back)),
  administeredBy: maker.pick(GIVERS),
  reason: medicine.reason,
  redoseOn: medicine.redose ? maker.ago(back - medicine.redose) : null,
});

export function treatAnimal(
  maker: Maker,
  animal: { id: string; tag: string; milk: boolean },
  back: number,
  medicine = maker.pick(CATTLE),
) {
  const milk = animal.milk ? medicine.milk : undefined;
  const line = maker.add('treatments', {
    ...lineOf(maker, medicine, back),
    animalId: animal.id,
    animalTag: animal.tag,
    species: 'cattle',
    withdrawalMilkDays: milk ?? null,
    withdrawalMilkEnd: milk === undefined ? null : maker.ago(back - milk),
  });
  maker.add('events', {
    id: maker.id(),
    animalId: animal.id,
    type: 'treatment',
    happenedAt: line.treatedAt,
    details: `Treated — ${line.product}, batch ${line.batch}`,
    createdAt: line.createdAt,
  });
}

/** The doses of these last days, the doses given to whole sheep groups, and what was bought and got rid of. */
export function makeMedicineBook(maker: Maker) {
  const { add, ago, whole, cattle } = maker;
  const milked = maker.rows.animals.filter(({ breed, status }) => breed === 'HOL' && status === 'on_farm');
  for (const [i, { id, tag }] of milked.slice(0, 2).entries())
    treatAnimal(maker, { id, tag, milk: true }, i, CATTLE[i]);
  const vaccine = CATTLE.find(({ redose }) => redose);
  for (const { id, tag } of milked.slice(0, 5)) treatAnimal(maker, { id, tag, milk: true }, 24, vaccine);
  for (const { name, headCount } of maker.rows.flock)
    for (let back = whole(3, 60); back < 1000; back += whole(60, 120))
      add('treatments', {
        ...lineOf(maker, maker.pick(SHEEP), back),
        animalId: `flock:${name}`,
        animalTag: `${headCount} ${name.toLowerCase()}`,
        species: 'sheep',
        headCount,
      });
  for (const { product, antibiotic } of [...CATTLE, ...SHEEP.slice(0, 2)]) {
    if (antibiotic !== undefined)
      add('medicine_flags', {
        id: product.toLowerCase(),
        product,
        antibiotic: Number(antibiotic),
        createdAt: writtenOn(ago(900)),
      });
    for (
      let back = whole(5, 90), bottle = 1;
      back < 2900;
      back += Math.ceil(9000 / (cattle + 40)) + whole(5, 40), bottle++
    ) {
      const batch = `B${whole(1000, 9999)}`;
      add('medicine_purchases', {
        id: maker.id(),
        product,
        purchasedAt: ago(back),
        quantity: '100 ml',
        batch,
        expiry: ago(back - whole(200, 700)),
        supplier: 'Marches Vets',
        bottleNo: String(bottle),
        createdAt: writtenOn(ago(back)),
      });
      if (bottle % 12 === 0)
        add('medicine_disposals', {
          id: maker.id(),
          product,
          batch,
          disposedAt: ago(Math.max(0, back - 60)),
          quantity: '20 ml',
          route: 'Back to the vet or supplier',
          createdAt: writtenOn(ago(Math.max(0, back - 60))),
        });
    }
  }
}
