import { tagKeyOf } from '@/lib/base/compareTags';

/**
 * The farm's tables and their columns, each with its SQLite type. Reading and writing take column names from here,
 * never from a row's own keys: rows arrive from outside.
 *
 * Days are "YYYY-MM-DD" text, also where a name ends in "At" (happenedAt, treatedAt, spentAt, an invoice's sentAt …);
 * createdAt, lastUsedAt and the times of messages are ISO-8601 UTC. Money is in pounds, flags are 1 and 0.
 */
export const TABLES = {
  // One animal on the register: cattle one by one, and sheep where they are tagged.
  animals: {
    id: 'TEXT PRIMARY KEY',
    tag: 'TEXT NOT NULL', // empty while a calf has no tag
    species: 'TEXT NOT NULL',
    sex: 'TEXT',
    dob: 'TEXT',
    breed: 'TEXT',
    damTag: 'TEXT',
    status: "TEXT NOT NULL DEFAULT 'on_farm'",
    passportAppliedAt: 'TEXT',
    createdAt: 'TEXT NOT NULL',
    groupName: 'TEXT',
    maleType: 'TEXT',
    femaleType: 'TEXT',
    arrivedOn: 'TEXT', // null for one born here
    cameAssured: 'INTEGER', // null while not confirmed
    purchasePrice: 'REAL',
  },
  // One dated line of an animal's history; of the whole farm or a flock when animalId is null.
  events: {
    id: 'TEXT PRIMARY KEY',
    animalId: 'TEXT',
    type: 'TEXT NOT NULL',
    happenedAt: 'TEXT NOT NULL',
    details: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
  },
  // One line of the medicine book: an animal treated, or a dose given to a sheep group.
  treatments: {
    id: 'TEXT PRIMARY KEY',
    animalId: 'TEXT NOT NULL', // "flock:" and the group's name for a dose given to a group
    animalTag: 'TEXT NOT NULL',
    product: 'TEXT NOT NULL',
    batch: 'TEXT NOT NULL',
    dose: 'TEXT',
    treatedAt: 'TEXT NOT NULL',
    withdrawalDays: 'INTEGER NOT NULL DEFAULT 0',
    withdrawalEnd: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
    species: 'TEXT',
    headCount: 'INTEGER',
    administeredBy: 'TEXT',
    reason: 'TEXT',
    withdrawalMilkDays: 'INTEGER',
    withdrawalMilkEnd: 'TEXT',
    startedAt: 'TEXT', // only from the service host
    redoseOn: 'TEXT',
  },
  // One report owed to the cattle register for a movement or a death.
  reports: {
    id: 'TEXT PRIMARY KEY',
    animalId: 'TEXT',
    animalTag: 'TEXT NOT NULL', // the animal's label when the report was opened
    kind: 'TEXT NOT NULL',
    happenedAt: 'TEXT NOT NULL',
    place: 'TEXT',
    dueDate: 'TEXT NOT NULL',
    reportedAt: 'TEXT',
    createdAt: 'TEXT NOT NULL',
    collector: 'TEXT',
    consignmentNo: 'TEXT',
    collectedAt: 'TEXT',
    passportReturnedAt: 'TEXT',
  },
  // One sheep group kept by head count.
  flock: {
    id: 'TEXT PRIMARY KEY',
    name: 'TEXT NOT NULL',
    headCount: 'INTEGER NOT NULL DEFAULT 0',
    createdAt: 'TEXT NOT NULL',
  },
  // One TB test, of the whole herd or of some animals.
  tb_tests: {
    id: 'TEXT PRIMARY KEY',
    testedOn: 'TEXT NOT NULL',
    kind: 'TEXT NOT NULL',
    animalIds: 'TEXT', // JSON list; null for the whole herd
    result: 'TEXT NOT NULL',
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // One breeding record of a cow or of a sheep group.
  breeding: {
    id: 'TEXT PRIMARY KEY',
    species: 'TEXT NOT NULL',
    animalId: 'TEXT',
    animalTag: 'TEXT',
    groupKey: 'TEXT',
    kind: 'TEXT NOT NULL',
    happenedOn: 'TEXT NOT NULL',
    method: 'TEXT',
    sire: 'TEXT',
    result: 'TEXT',
    weeks: 'REAL',
    counts: 'TEXT', // JSON
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // One medicine bought.
  medicine_purchases: {
    id: 'TEXT PRIMARY KEY',
    product: 'TEXT NOT NULL',
    purchasedAt: 'TEXT NOT NULL',
    quantity: 'TEXT',
    batch: 'TEXT',
    expiry: 'TEXT', // a day, or as read off the label
    supplier: 'TEXT',
    bottleNo: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // One medicine got rid of.
  medicine_disposals: {
    id: 'TEXT PRIMARY KEY',
    product: 'TEXT NOT NULL',
    batch: 'TEXT',
    bottleNo: 'TEXT',
    disposedAt: 'TEXT NOT NULL',
    quantity: 'TEXT',
    route: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // Whether a medicine is an antibiotic, one row a product.
  medicine_flags: {
    id: 'TEXT PRIMARY KEY', // the product's key
    product: 'TEXT NOT NULL',
    antibiotic: 'INTEGER NOT NULL DEFAULT 0',
    createdAt: 'TEXT NOT NULL',
  },
  // One entry of the visitor book.
  visitors: {
    id: 'TEXT PRIMARY KEY',
    name: 'TEXT NOT NULL',
    reason: 'TEXT',
    vehicle: 'TEXT',
    visitedOn: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
  },
  // One service or job done on a machine.
  machine_jobs: {
    id: 'TEXT PRIMARY KEY',
    machine: 'TEXT NOT NULL',
    job: 'TEXT NOT NULL',
    doneOn: 'TEXT NOT NULL',
    nextDue: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // Money already paid out.
  receipts: {
    id: 'TEXT PRIMARY KEY',
    photoUri: 'TEXT', // a file on this phone; never from the service host
    photoUrl: 'TEXT', // its path on the service host, despite the name
    supplier: 'TEXT NOT NULL',
    total: 'REAL',
    vat: 'REAL',
    category: 'TEXT',
    spentAt: 'TEXT NOT NULL',
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
    enterprise: 'TEXT',
  },
  // A bill to pay, entered here or arrived by e-mail through the service host.
  bills: {
    id: 'TEXT PRIMARY KEY',
    payee: 'TEXT NOT NULL',
    amount: 'REAL',
    dueDate: 'TEXT NOT NULL', // a day, or as typed where that doesn't read as one
    paid: 'INTEGER NOT NULL DEFAULT 0',
    createdAt: 'TEXT NOT NULL',
    photoUri: 'TEXT', // a file on this phone; never from the service host
    source: 'TEXT',
    sender: 'TEXT',
    subject: 'TEXT',
    reference: 'TEXT',
    confirmed: 'INTEGER NOT NULL DEFAULT 1', // 0 while one read by the service host waits to be checked
    docPath: 'TEXT',
    vat: 'REAL',
    category: 'TEXT',
    billedOn: 'TEXT',
    enterprise: 'TEXT',
    paidOn: 'TEXT',
  },
  // An invoice that the service host has sent for the farm.
  invoices: {
    id: 'TEXT PRIMARY KEY',
    number: 'TEXT NOT NULL',
    recipient: 'TEXT NOT NULL',
    customerName: 'TEXT',
    total: 'REAL',
    sentAt: 'TEXT NOT NULL',
    paid: 'INTEGER NOT NULL DEFAULT 0',
    createdAt: 'TEXT NOT NULL',
    items: 'TEXT', // JSON list of InvoiceLine
    note: 'TEXT',
    docPath: 'TEXT',
    job: 'TEXT', // JSON InvoiceJob
    category: 'TEXT',
    enterprise: 'TEXT',
    paidOn: 'TEXT',
    vat: 'REAL',
    net: 'REAL',
  },
  // A sum received that is not an invoice.
  money_in: {
    id: 'TEXT PRIMARY KEY',
    receivedOn: 'TEXT NOT NULL',
    payer: 'TEXT',
    category: 'TEXT',
    gross: 'REAL', // before deductions
    deductions: 'REAL',
    vat: 'REAL',
    enterprise: 'TEXT',
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A part of the farm that money is booked to, by its name.
  enterprises: {
    id: 'TEXT PRIMARY KEY',
    name: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
  },
  // A remembered invoice customer.
  customers: {
    id: 'TEXT PRIMARY KEY',
    name: 'TEXT NOT NULL',
    email: 'TEXT',
    address: 'TEXT',
    lastUsedAt: 'TEXT',
    createdAt: 'TEXT NOT NULL',
    holdingNumber: 'TEXT',
    vatRegistered: 'INTEGER',
  },
  // A remembered contracting rate.
  job_rates: {
    id: 'TEXT PRIMARY KEY',
    description: 'TEXT NOT NULL',
    rate: 'REAL NOT NULL',
    unit: 'TEXT NOT NULL',
    vatRate: 'REAL',
    lastUsedAt: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A milk statement; each has its own row in money_in.
  milk: {
    id: 'TEXT PRIMARY KEY',
    moneyInId: 'TEXT',
    buyer: 'TEXT',
    periodFrom: 'TEXT',
    periodTo: 'TEXT',
    paidOn: 'TEXT',
    litres: 'REAL',
    pricePpl: 'REAL',
    basePpl: 'REAL',
    butterfat: 'REAL',
    protein: 'REAL',
    scc: 'REAL',
    bactoscan: 'REAL',
    gross: 'REAL',
    deductions: 'REAL',
    vat: 'REAL',
    docPath: 'TEXT',
    source: 'TEXT',
    confirmed: 'INTEGER',
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A seed, fertiliser or spray bought.
  crop_inputs: {
    id: 'TEXT PRIMARY KEY',
    kind: 'TEXT NOT NULL',
    product: 'TEXT NOT NULL',
    purchasedAt: 'TEXT NOT NULL',
    quantity: 'TEXT',
    batch: 'TEXT',
    supplier: 'TEXT',
    crop: 'TEXT',
    variety: 'TEXT',
    treatment: 'TEXT',
    analysis: 'TEXT',
    mapp: 'TEXT',
    actives: 'TEXT',
    billId: 'TEXT',
    receiptId: 'TEXT',
    source: 'TEXT',
    confirmed: 'INTEGER',
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // Whether a record went to an accounting ledger, and how.
  ledger_sent: {
    kind: 'TEXT NOT NULL',
    id: 'TEXT NOT NULL',
    provider: 'TEXT NOT NULL',
    number: 'TEXT', // the ledger's own number; null for a send recorded on this phone
    at: 'TEXT',
    status: 'TEXT',
    error: 'TEXT',
  },
  // The hours one worker worked on one day.
  shifts: {
    id: 'TEXT PRIMARY KEY',
    worker: 'TEXT NOT NULL',
    workedOn: 'TEXT NOT NULL',
    hours: 'REAL NOT NULL',
    rate: 'REAL',
    createdAt: 'TEXT NOT NULL',
    submittedBy: 'TEXT', // only from the service host
    source: 'TEXT', // only from the service host
    approved: 'INTEGER NOT NULL DEFAULT 1', // 0 while hours from a worker phone wait for the farmer
    note: 'TEXT',
  },
  // A worker put down for a day. Stays on this phone.
  rota: {
    id: 'TEXT PRIMARY KEY',
    worker: 'TEXT NOT NULL',
    onDate: 'TEXT NOT NULL',
    job: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A field or a building.
  fields: {
    id: 'TEXT PRIMARY KEY',
    name: 'TEXT NOT NULL',
    geometry: 'TEXT', // JSON GeoJSON Polygon or MultiPolygon, [longitude, latitude]
    areaHa: 'REAL',
    perimeterM: 'REAL',
    source: 'TEXT',
    parcelRef: 'TEXT',
    sbi: 'TEXT',
    cph: 'TEXT',
    landUse: 'TEXT',
    soil: 'TEXT',
    crop: 'TEXT',
    gateLat: 'REAL',
    gateLng: 'REAL',
    hazards: 'TEXT', // JSON list
    notes: 'TEXT',
    stockOutUntil: 'TEXT',
    archived: 'INTEGER', // only from the service host
    createdAt: 'TEXT NOT NULL',
    kind: 'TEXT', // "building", else a field
    buildingType: 'TEXT',
    capacity: 'REAL',
    capacityUnit: 'TEXT',
    fillPct: 'REAL',
  },
  // What was done on a field or building, by day.
  field_events: {
    id: 'TEXT PRIMARY KEY',
    fieldId: 'TEXT NOT NULL',
    kind: 'TEXT NOT NULL',
    happenedOn: 'TEXT NOT NULL',
    crop: 'TEXT',
    product: 'TEXT',
    rate: 'REAL', // only from the service host
    unit: 'TEXT', // only from the service host
    amount: 'REAL',
    amountUnit: 'TEXT',
    details: 'TEXT', // JSON, by kind
    note: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A stock group's stay in a field or building.
  grazing: {
    id: 'TEXT PRIMARY KEY',
    fieldId: 'TEXT NOT NULL',
    groupKey: 'TEXT NOT NULL',
    headCount: 'INTEGER',
    inOn: 'TEXT NOT NULL',
    outOn: 'TEXT', // null while the group is still there
    createdAt: 'TEXT NOT NULL',
    animalIds: 'TEXT', // JSON list of who went in, while it is open; counted sheep are in it as their group
  },
  // A job sent to a contractor.
  field_jobs: {
    id: 'TEXT PRIMARY KEY',
    ref: 'TEXT',
    fieldIds: 'TEXT NOT NULL', // JSON list
    task: 'TEXT NOT NULL',
    details: 'TEXT', // JSON
    dueFrom: 'TEXT',
    dueTo: 'TEXT',
    contractorName: 'TEXT',
    contractorPhone: 'TEXT',
    contractorEmail: 'TEXT',
    shareToken: 'TEXT',
    sentVia: 'TEXT',
    sentAt: 'TEXT',
    createdAt: 'TEXT NOT NULL',
  },
  // A contractor's reply to a job. Only ever comes from the service host.
  job_replies: {
    id: 'TEXT PRIMARY KEY',
    jobId: 'TEXT NOT NULL',
    status: 'TEXT NOT NULL',
    note: 'TEXT',
    at: 'TEXT NOT NULL',
    seen: 'INTEGER NOT NULL DEFAULT 0',
    contractor: 'TEXT', // whose page it came through: the job may have gone to somebody else since
  },
  // Something the farmer told the assistant that the records do not hold.
  tovo_notes: {
    id: 'TEXT PRIMARY KEY',
    kind: 'TEXT NOT NULL',
    text: 'TEXT NOT NULL',
    about: 'TEXT NOT NULL',
    aboutId: 'TEXT',
    aboutName: 'TEXT',
    saidOn: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
  },
  // A message to or from the support team, kept so that it can be read and written without signal.
  support_messages: {
    id: 'TEXT PRIMARY KEY',
    role: 'TEXT NOT NULL',
    body: 'TEXT NOT NULL',
    createdAt: 'TEXT NOT NULL',
    sent: 'INTEGER NOT NULL DEFAULT 1', // 0 while it waits to go, -1 once the service host refused it
    imageUri: 'TEXT',
    hasImage: 'INTEGER',
    imagePath: 'TEXT',
  },
  // A voice note waiting to be turned into words. Stays on this phone.
  voice_queue: {
    id: 'TEXT PRIMARY KEY',
    uri: 'TEXT NOT NULL',
    spokenAt: 'TEXT NOT NULL', // a day
    tries: 'INTEGER NOT NULL DEFAULT 0',
    createdAt: 'TEXT NOT NULL',
  },
  // A deleted row that the service host has not been told of.
  pending_deletes: {
    tbl: 'TEXT NOT NULL',
    id: 'TEXT NOT NULL',
  },
  // Settings, flags, small state and caches, all of them text.
  meta: {
    key: 'TEXT PRIMARY KEY',
    value: 'TEXT',
  },
} as const;

export type Table = keyof typeof TABLES;
export const TABLE_NAMES = Object.keys(TABLES) as Table[];

type Types = typeof TABLES;
type ValueOf<Type> =
  | (Type extends `TEXT${string}` ? string : number)
  | (Type extends `${string}PRIMARY KEY` | `${string}NOT NULL${string}` ? never : null);

/** A table's row as it is read, with the columns named in `Narrow` held to their own words. */
export type Row<T extends Table, Narrow extends { [C in keyof Types[T]]?: unknown } = object> = {
  -readonly [C in keyof Types[T]]: C extends keyof Narrow ? Narrow[C] : ValueOf<Types[T][C]>;
};

/** The keys of the tables whose rows aren't known by their id alone. */
export const KEYS: Partial<Record<Table, string>> = {
  ledger_sent: 'kind, id, provider',
  pending_deletes: 'tbl, id',
};

/** The tables that travel both ways between the phones of a farm. */
export const SYNCED = [
  'animals',
  'events',
  'treatments',
  'receipts',
  'bills',
  'invoices',
  'shifts',
  'machine_jobs',
  'reports',
  'customers',
  'job_rates',
  'medicine_purchases',
  'money_in',
  'flock',
  'tb_tests',
  'enterprises',
  'medicine_disposals',
  'medicine_flags',
  'visitors',
  'fields',
  'field_events',
  'grazing',
  'field_jobs',
  'tovo_notes',
  'breeding',
  'milk',
  'crop_inputs',
] as const satisfies readonly Table[];
export type Synced = (typeof SYNCED)[number];

/** The tables that a phone keeps to itself. */
type OnPhone = 'ledger_sent' | 'rota' | 'job_replies' | 'support_messages' | 'voice_queue' | 'pending_deletes' | 'meta';

/** Names whichever table is in neither list: its records would never leave the phone, and nothing would say so. */
export const forgotten: Record<Exclude<Table, Synced | OnPhone>, never> = {};

/** Each index with its table and columns, and the rows that it holds where that isn't all. */
export const INDEXES = {
  idx_animals_status: 'animals (status, species)',
  idx_animals_tag: `animals (${tagKeyOf('tag')})`,
  idx_animals_dam: `animals (${tagKeyOf('damTag')}, dob)`,
  idx_events_animal: 'events (animalId)',
  idx_events_type: 'events (type, happenedAt)',
  idx_treatments_animal: 'treatments (animalId)',
  idx_treatments_date: 'treatments (treatedAt, createdAt)',
  idx_treatments_meat: 'treatments (withdrawalEnd)',
  idx_treatments_milk: 'treatments (withdrawalMilkEnd)',
  idx_treatments_redose: 'treatments (redoseOn)',
  idx_reports_due: 'reports (reportedAt, dueDate)',
  idx_reports_kind: 'reports (kind, happenedAt)',
  idx_purchases_date: 'medicine_purchases (purchasedAt)',
  idx_bills_due: 'bills (dueDate) WHERE paid = 0',
  idx_bills_check: 'bills (createdAt) WHERE confirmed = 0',
  idx_bills_amount: 'bills (amount)',
  idx_rota_date: 'rota (onDate)',
  idx_support_created: 'support_messages (createdAt)',
  idx_field_events_field: 'field_events (fieldId, happenedOn)',
  idx_grazing_group: 'grazing (groupKey)',
  idx_breeding_animal: 'breeding (animalId)',
  idx_crop_inputs_bill: 'crop_inputs (billId)',
} as const;
