import { writtenOn, type Maker } from './maker';

const WORKERS = ['Dai Morris', 'Kasia Nowak'] as const;

/** What else is written down: tests, visitors, machines, hours, the notebook and the farm's settings. */
export function makeYard({ add, ago, chance, id, pick, rows, whole }: Maker) {
  for (const back of [340, 705, 1070])
    add('tb_tests', { id: id(), testedOn: ago(back), kind: 'herd', result: 'clear', createdAt: writtenOn(ago(back)) });
  // Stores that were tested to be sold: the time in which they may move is running out.
  const stores = rows.animals.filter(({ status, groupName }) => status === 'on_farm' && groupName === 'Store cattle');
  add('tb_tests', {
    id: id(),
    testedOn: ago(50),
    kind: 'some',
    animalIds: JSON.stringify(stores.slice(0, 5).map((animal) => animal.id)),
    result: 'clear',
    createdAt: writtenOn(ago(50)),
  });

  const visits = [
    ['Marches Vets', 'Routine visit'],
    ['Border Feeds', 'Delivery'],
    ['Farm assurance', 'Inspection'],
    ['Teme Tractors', 'Service'],
  ] as const;
  for (let back = 2; back < 700; back += whole(5, 25)) {
    const [name, reason] = pick(visits);
    const vehicle = chance() < 0.5 ? 'VX21 ABC' : null;
    add('visitors', { id: id(), name, reason, vehicle, visitedOn: ago(back), createdAt: writtenOn(ago(back)) });
  }
  for (const [machine, due] of Object.entries({
    'Tractor, blue': 12,
    'Tractor, green': 90,
    Telehandler: -4,
    Quad: 200,
  }))
    for (let back = 365 - due; back < 1100; back += 365)
      add('machine_jobs', {
        id: id(),
        machine,
        job: 'Service',
        doneOn: ago(back),
        nextDue: ago(back - 365),
        createdAt: writtenOn(ago(back)),
      });

  for (const worker of WORKERS) {
    for (let back = 0; back < 365; back++)
      if (back % 7 > 1)
        add('shifts', {
          id: id(),
          worker,
          workedOn: ago(back),
          hours: whole(12, 20) / 2,
          rate: 13.5,
          approved: back < 4 ? 0 : 1,
          createdAt: writtenOn(ago(back)),
        });
    for (let ahead = 0; ahead < 14; ahead += 2)
      add('rota', {
        id: id(),
        worker,
        onDate: ago(-ahead),
        job: pick(['Feeding', 'Fencing', null]),
        createdAt: writtenOn(ago(1)),
      });
  }

  const notes = {
    goal: 'Finish more cattle off grass',
    fact: 'The bottom fields lie wet until April',
    preference: 'Prices by the acre',
  };
  for (const [kind, text] of Object.entries(notes))
    add('tovo_notes', { id: id(), kind, text, about: 'farm', saidOn: ago(20), createdAt: writtenOn(ago(20)) });

  const settings = {
    farmName: 'Long Meadow Farm',
    keeperName: 'Tom Weaver',
    tradingName: 'T Weaver, Long Meadow Farm',
    businessType: 'sole',
    vatScheme: 'registered',
    vatNumber: 'GB 999 9999 73', // nobody's, though its check digits are right
    cph: '20/123/4567',
    holdingAddress: 'Long Meadow Farm, Kington, Herefordshire HR5 3XX',
    businessEmail: 'farm@example.com',
    businessPhone: '01544 000123',
    bankAccountName: 'T Weaver',
    bankSortCode: '00-00-00',
    bankAccountNumber: '00000000',
    collectorName: 'Marches Fallen Stock',
    collectorPhone: '01568 000456',
    farmAssured: '1',
    payday: '28',
    lastHerdCheck: ago(25),
  };
  for (const [key, value] of Object.entries(settings)) add('meta', { key, value });
}
