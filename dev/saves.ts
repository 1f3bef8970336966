import { addDays } from '@/lib/base/days';
import { write } from '@/lib/store/db';
import * as assurance from '@/lib/store/health/assurance';
import * as machines from '@/lib/store/health/machines';
import * as medicines from '@/lib/store/health/medicines';
import * as tb from '@/lib/store/health/tb';
import * as treatments from '@/lib/store/health/treatments';
import * as visitors from '@/lib/store/health/visitors';
import * as animals from '@/lib/store/herd/animals';
import * as births from '@/lib/store/herd/births';
import * as breeding from '@/lib/store/herd/breeding';
import * as events from '@/lib/store/herd/events';
import * as flock from '@/lib/store/herd/flock';
import * as groupRules from '@/lib/store/herd/groupRules';
import * as groups from '@/lib/store/herd/groups';
import * as herdImport from '@/lib/store/herd/herdImport';
import * as reports from '@/lib/store/herd/reports';
import { takeBack } from '@/lib/store/herd/takeBack';
import * as cropInputs from '@/lib/store/land/cropInputs';
import * as fieldEvents from '@/lib/store/land/fieldEvents';
import * as fieldJobs from '@/lib/store/land/fieldJobs';
import * as fields from '@/lib/store/land/fields';
import * as grazing from '@/lib/store/land/grazing';
import * as jobRates from '@/lib/store/land/jobRates';
import * as jobReplies from '@/lib/store/land/jobReplies';
import * as meta from '@/lib/store/meta';
import * as billMatching from '@/lib/store/money/billMatching';
import * as bills from '@/lib/store/money/bills';
import * as bookChecks from '@/lib/store/money/bookChecks';
import * as business from '@/lib/store/money/business';
import * as customers from '@/lib/store/money/customers';
import * as dairy from '@/lib/store/money/dairy';
import * as duplicates from '@/lib/store/money/duplicates';
import * as enterprises from '@/lib/store/money/enterprises';
import * as invoices from '@/lib/store/money/invoices';
import * as ledgerSent from '@/lib/store/money/ledgerSent';
import * as milk from '@/lib/store/money/milk';
import * as moneyIn from '@/lib/store/money/moneyIn';
import * as payments from '@/lib/store/money/payments';
import * as receipts from '@/lib/store/money/receipts';
import * as suppliers from '@/lib/store/money/suppliers';
import * as settings from '@/lib/store/money/vatAndYearEnd';
import { giveNewIds } from '@/lib/store/newIds';
import * as pulled from '@/lib/store/pulled';
import { forgetRow, insert, saveMany } from '@/lib/store/rows';
import type { Row, Table } from '@/lib/store/schema';
import * as rota from '@/lib/store/staff/rota';
import * as shifts from '@/lib/store/staff/shifts';
import * as workers from '@/lib/store/staff/workers';
import * as notebook from '@/lib/store/talk/notebook';
import * as support from '@/lib/store/talk/support';
import * as tovoChat from '@/lib/store/talk/tovoChat';
import * as voiceQueue from '@/lib/store/talk/voiceQueue';
import { fillFarm, type FarmOptions } from './farm';

/** A made-up farm with one call of every saving operation of the store; each means the farm as it is filled here. */
export async function farmWithSaves(options: FarmOptions) {
  const { today } = options;
  const soon = addDays(today, 5);
  const farm = await fillFarm(options);
  /** The first row that holds these values. */
  const row = <T extends Table>(table: T, holds: Partial<Row<T>> = {}) =>
    farm[table].find((found) =>
      Object.entries(holds).every(([column, value]) => (found as Record<string, unknown>)[column] === value),
    ) as unknown as Row<T>;
  const heifer = row('animals', { status: 'on_farm', femaleType: 'heifer' }) as animals.AnimalRecord;
  const death = row('reports', { kind: 'death' });
  const pulledRow = (table: Table) => ({ [table]: [{ ...farm[table][0]!, id: 'new' }, farm[table][1]] });
  const incoming = { tag: 'UK999999100001', sex: 'female', dob: '2026-01-01', breed: 'AAX' } as const;

  // Rows that only some saves touch.
  await write(async (db) => {
    const createdAt = '2026-01-01T00:00:00.000Z';
    const bill = { payee: 'Vet', amount: 60, dueDate: soon, paid: 0, createdAt };
    await insert(db, 'bills', { ...bill, id: 'kept', confirmed: 1 });
    await insert(db, 'bills', { ...bill, id: 'twin', confirmed: 0, source: 'email' });
    await insert(db, 'bills', { ...bill, id: 'typed', confirmed: 1, amount: 1, dueDate: '30/09/2026' });
    const seed = { kind: 'seed', product: 'Wheat', purchasedAt: today, billId: 'twin', createdAt };
    for (const id of ['ci-1', 'ci-2']) await insert(db, 'crop_inputs', { ...seed, id, confirmed: 0 });
    await insert(db, 'milk', { id: 'milk-1', confirmed: 0, createdAt });
    await insert(db, 'voice_queue', { id: 'note', uri: 'file:///a.m4a', spokenAt: today, tries: 0, createdAt });
    await insert(db, 'support_messages', { id: 'local', role: 'farm', body: 'Hello', sent: 0, createdAt });
    await insert(db, 'meta', { key: 'tovoChat', value: '[]' });
    await insert(db, 'meta', { key: 'hiddenWorkers', value: '["Bob"]' });
    await db.run(`DELETE FROM meta WHERE key = 'invoiceSeq'`);
    const stores = "SELECT id FROM animals WHERE status = 'on_farm' AND groupName = 'Store cattle' LIMIT 3";
    await db.run(`UPDATE animals SET groupName = 'Calf' WHERE id IN (${stores})`);
    await db.run('UPDATE animals SET dob = NULL, breed = NULL WHERE id = ?', heifer.id);
    await db.run('UPDATE shifts SET rate = NULL WHERE id = ?', row('shifts').id);
  });

  const saves: Record<string, () => Promise<unknown>> = {
    addBill: () => bills.addBill({ payee: 'Vet', dueDate: soon, amount: 12 }),
    addCropInput: () => cropInputs.addCropInput({ kind: 'seed', product: 'Barley', purchasedAt: today }),
    addEnterprise: () => enterprises.addEnterprise('Goats'),
    addFieldEvent: () => fieldEvents.addFieldEvent({ fieldId: row('fields').id, kind: 'cut', happenedOn: today }),
    addInputsFrom: () =>
      cropInputs.addInputsFrom(
        [
          { kind: 'seed', product: 'Barley' },
          { kind: 'spray', product: 'Glyphosate' },
        ],
        { purchasedAt: today, source: 'bill', billId: 'kept' },
      ),
    addInvoiceRec: () => invoices.addInvoiceRec({ number: 'INV-0900', recipient: 'a@b.uk', total: 12 }),
    addJobRate: () => jobRates.addJobRate({ description: 'Mowing', rate: 25, unit: 'acre' }),
    addListed: () => herdImport.addListed([incoming]),
    addMachineJob: () => machines.addMachineJob({ machine: 'Quad', job: 'Service', doneOn: today }),
    addMedicineDisposal: () => medicines.addMedicineDisposal({ product: 'Meloxicam', disposedAt: today }),
    addMedicinePurchase: () => medicines.addMedicinePurchase({ product: 'Meloxicam', purchasedAt: today }),
    addMoneyIn: () => moneyIn.addMoneyIn({ receivedOn: today, category: 'otherIncome', gross: 10 }),
    addNote: () => notebook.addNote({ kind: 'goal', text: 'More lambs' }),
    addReceipt: () => receipts.addReceipt({ supplier: 'Store', spentAt: today, total: 5 }),
    addRota: () => rota.addRota({ worker: 'Ann', onDate: today }),
    addShift: () => shifts.addShift({ worker: 'Ann', workedOn: today, hours: 8 }),
    addTbTest: () => tb.addTbTest({ testedOn: today, kind: 'herd', result: 'clear' }),
    addVisitor: () => visitors.addVisitor({ name: 'Vet', visitedOn: today }),
    advanceGroups: () => groups.advanceGroups(),
    applyBreedingFromPull: () => breeding.applyBreedingFromPull(pulledRow('breeding')),
    applyBusinessFromServer: () =>
      business.applyBusinessFromServer({ fields: { vatScheme: 'flat', yearEnd: '03' }, updatedAt: '2999-01-01' }),
    applyCropInputsFromPull: () => cropInputs.applyCropInputsFromPull(pulledRow('crop_inputs')),
    applyFieldTablesFromPull: () =>
      fieldEvents.applyFieldTablesFromPull({
        ...pulledRow('fields'),
        ...pulledRow('field_events'),
        ...pulledRow('grazing'),
      }),
    applyJobReplies: () =>
      jobReplies.applyJobReplies([
        { id: 'reply', jobId: row('field_jobs').id, status: 'done', at: `${today}T10:00:00Z` },
      ]),
    applyLedgerFromServer: () =>
      ledgerSent.applyLedgerFromServer({
        connected: [{ provider: 'xero', org: 'Farm', ok: true }],
        sent: [{ kind: 'bill', id: 'kept', provider: 'xero', number: '1', at: 'x', status: 'sent', error: null }],
        paid: [{ kind: 'bill', id: 'kept', paidOn: today, at: 'x' }],
      }),
    applyMilkFromPull: () => milk.applyMilkFromPull(pulledRow('milk')),
    applyNotesFromPull: () => notebook.applyNotesFromPull(pulledRow('tovo_notes')),
    approveShifts: () =>
      shifts.approveShifts(
        farm.shifts.slice(0, 2).map(({ id }) => id),
        14,
      ),
    archiveWorker: () => workers.archiveWorker('Ann'),
    bumpVoiceTries: () => voiceQueue.bumpVoiceTries('note'),
    clearBreeding: () => breeding.clearBreeding(),
    clearTovoChat: () => tovoChat.clearTovoChat(),
    confirmBill: () => bills.confirmBill('twin'),
    confirmBillInputs: () => cropInputs.confirmBillInputs('twin'),
    confirmMilk: () => milk.confirmMilk('milk-1', { paidOn: today, gross: 900 }),
    deleteBill: () => bills.deleteBill('twin'),
    deleteCropInput: () => cropInputs.deleteCropInput('ci-1'),
    deleteEnterprise: () => enterprises.deleteEnterprise(row('enterprises')),
    deleteField: () => fields.deleteField(row('fields').id),
    deleteFieldEvent: () => fieldEvents.deleteFieldEvent(row('field_events').id),
    deleteInvoice: () => invoices.deleteInvoice(row('invoices').id),
    deleteJobRate: () => jobRates.deleteJobRate(row('job_rates').id),
    deleteMilk: () => milk.deleteMilk(row('milk')),
    deleteMoneyIn: () => moneyIn.deleteMoneyIn(row('money_in').id),
    deleteReceipt: () => receipts.deleteReceipt(row('receipts').id),
    deleteShift: () => shifts.deleteShift(row('shifts').id),
    deleteTbTest: () => tb.deleteTbTest(row('tb_tests').id),
    dropEmailedTwins: () => billMatching.dropEmailedTwins(),
    dropSupportMessage: () => support.dropSupportMessage('local'),
    dropVoiceNote: () => voiceQueue.dropVoiceNote('note'),
    dueBills: () => bills.dueBills(),
    fillBlanksFromBcms: () => herdImport.fillBlanksFromBcms([{ ...incoming, tag: heifer.tag }]),
    forgetBill: () => bills.forgetBill('twin'),
    forgetBillInputs: () => cropInputs.forgetBillInputs('twin'),
    forgetCustomer: () => customers.forgetCustomer(row('customers').id),
    forgetNote: () => notebook.forgetNote(row('tovo_notes').id),
    forgetRow: () => forgetRow('flock', row('flock').id),
    forgetWorker: () => workers.forgetWorker('Ann'),
    giveNewIds: () => write((db) => giveNewIds(db, 'animals', new Map([[death.animalId!, 'another']]), () => false)),
    importAnimals: () => herdImport.importAnimals([incoming, { ...incoming, tag: 'UK999999200002' }]),
    joinInvoiceSeq: () => invoices.joinInvoiceSeq(),
    joinMilk: () => milk.joinMilk('milk-1', row('milk', { confirmed: 1 }).id, { paidOn: today, gross: 900 }),
    lambsBorn: () => flock.lambsBorn(2, today),
    listBills: () => bills.listBills(),
    markGone: () => herdImport.markGone([heifer], 'moved_off', today),
    markHerdChecked: () => reports.markHerdChecked(),
    markManyReported: () => reports.markManyReported(farm.reports.slice(0, 2).map(({ id }) => id)),
    markPassportApplied: () => animals.markPassportApplied(heifer.id),
    markPassportReturned: () => reports.markPassportReturned(death.id),
    markReported: () => reports.markReported(row('reports').id),
    markSupplierAsked: () => suppliers.markSupplierAsked('vet'),
    markSupportSent: () => support.markSupportSent('local', 's1', 'Hello', 'x'),
    moveFlock: () => flock.moveFlock({ group: 'Lambs', count: 5, direction: 'off', place: 'Market', date: today }),
    moveGroup: () => {
      const group = { key: row('grazing').groupKey, label: 'Breeding', kind: 'cattle', count: 4 } as const;
      return grazing.moveGroup({ group, toFieldId: row('fields').id, grass: 'short' });
    },
    nextInvoiceNumber: () => invoices.nextInvoiceNumber(),
    noteConnected: () => ledgerSent.noteConnected([{ provider: 'xero', org: 'Farm', ok: true }]),
    noteSent: () => ledgerSent.noteSent('bill', 'kept', 'xero', true, null),
    notDuplicates: () => duplicates.notDuplicates({ key: 'vet', total: 12, date: today }),
    queueSupportMessage: () => support.queueSupportMessage('Hello'),
    queueVoiceNote: () => voiceQueue.queueVoiceNote('file:///b.m4a'),
    rateShifts: () => shifts.rateShifts([row('shifts').id], 12),
    recordBirth: () =>
      births.recordBirth({ calfTag: '', damTag: heifer.tag, species: 'cattle', sex: 'female', dob: today }),
    recordBreeding: () =>
      breeding.recordBreeding([
        { species: 'cattle', kind: 'heat', happenedOn: today, animalId: heifer.id },
        { species: 'cattle', kind: 'served', happenedOn: today, animalId: heifer.id },
      ]),
    recordDeath: () => animals.recordDeath({ animalId: heifer.id, date: today }),
    recordDisposal: () => reports.recordDisposal({ reportId: death.id, collector: 'Other' }),
    recordMovement: () =>
      animals.recordMovement({ animalId: heifer.id, direction: 'off', place: 'Market', date: today }),
    recordMovements: () =>
      animals.recordMovements([heifer.id, farm.animals[0]!.id], { direction: 'on', place: 'Market', date: today }),
    recordNote: () => events.recordNote({ animalId: heifer.id, date: today, text: 'Lame' }),
    recordTreatment: () =>
      treatments.recordTreatment({
        animals: [heifer, farm.animals[0]!],
        product: 'Meloxicam',
        batch: 'B1',
        treatedAt: today,
        withdrawalDays: 15,
      }),
    recordWeight: () => events.recordWeight({ animalId: heifer.id, kg: 300, date: today }),
    recordWeights: () => events.recordWeights([{ animalId: heifer.id, kg: 300, date: today }]),
    rememberCustomer: () => customers.rememberCustomer({ name: 'New' }),
    removeBreeding: () => breeding.removeBreeding(row('breeding').id),
    removeFieldEvent: () => grazing.removeFieldEvent(row('field_events') as fieldEvents.FieldEvent),
    removeFlockGroup: () => flock.removeFlockGroup(row('flock')),
    removeRota: () => rota.removeRota(row('rota').id),
    saveBusiness: () => business.saveBusiness({ vatNumber: 'GB1' }),
    saveField: () => fields.saveField({ id: row('fields').id, name: 'New name' }),
    saveJob: () => fieldJobs.saveJob({ ...(row('field_jobs') as fieldJobs.FieldJob), id: 'job' }),
    saveMany: () => saveMany('animals', [heifer.id], { groupName: 'Breeding' }),
    saveMilk: () => milk.saveMilk({ paidOn: today, gross: 900 }),
    saveSupportMessages: () =>
      support.saveSupportMessages(
        ['a', 'b'].map((id) => ({ id, role: 'team', body: 'Hi', created_at: 'x', has_image: false })),
      ),
    removeMeta: () => meta.removeMeta('cph'),
    saveTovoChat: () => tovoChat.saveTovoChat(['hello']),
    saveTranscribedNote: () => voiceQueue.saveTranscribedNote(today, 'Gate broken'),
    setAnimalGroup: () => animals.setAnimalGroup(heifer.id, 'Breeding'),
    setAnimalGroupMany: () => animals.setAnimalGroupMany([heifer.id], 'Breeding'),
    setAntibiotic: () => medicines.setAntibiotic('Meloxicam', false),
    setBillDocPath: () => bills.setBillDocPath('kept', 'f/1.pdf'),
    setBillPaid: () => payments.setBillPaid('kept', true),
    setBooks: () => enterprises.setBooks('bills', 'kept', { category: 'vet', enterprise: 'Beef' }),
    setBreed: () => animals.setBreed(heifer.id, 'LIM'),
    setBusinessDetails: () => business.setBusinessDetails({ tradingName: 'New', phone: '1' }),
    setBusinessProfile: () => business.setBusinessProfile({ type: 'company', vatAccounting: 'cash' }),
    setCameAssuredMany: () => assurance.setCameAssuredMany([heifer.id], false),
    setCollector: () => reports.setCollector('Other', '1'),
    setMeta: () => meta.setMeta('cph', '1'),
    setMetaText: () => meta.setMetaText('cph', '2'),
    setDam: () => births.setDam(row('animals', { status: 'on_farm', sex: 'male' }).id, heifer.tag),
    setDairy: () => dairy.setDairy(false),
    setFarmAssured: () => assurance.setFarmAssured(false),
    setFemaleType: () => animals.setFemaleType(heifer.id, 'cow'),
    setFemaleTypeMany: () => animals.setFemaleTypeMany([heifer.id], 'cow'),
    setFilingManagedByUs: () => reports.setFilingManagedByUs(true),
    setFinishAges: () => groupRules.setFinishAges({ female: 20, male: 22 }),
    setFlockGroup: () => flock.setFlockGroup('Hoggs', 12),
    setHeiferFinish: () => groupRules.setHeiferFinish('auto'),
    setInvoiceDocPath: () => invoices.setInvoiceDocPath(row('invoices').id, 'f/1.pdf'),
    setInvoicePaid: () => payments.setInvoicePaid(row('invoices', { paid: 0 }).id, true),
    setInvoiceSeq: () => invoices.setInvoiceSeq(900),
    setJobRateVat: () => jobRates.setJobRateVat(row('job_rates').id, 5),
    setLineVat: () => bookChecks.setLineVat('bill', 'kept', 10),
    setMaleType: () => animals.setMaleType(heifer.id, 'bull'),
    setMaleTypeMany: () => animals.setMaleTypeMany([heifer.id], 'bull'),
    setMoveRule: () => groupRules.setMoveRule('wean', 'ask'),
    setPaidOn: () => payments.setPaidOn('bill', 'kept', today),
    setPayday: () => workers.setPayday(3),
    setPurchasePriceMany: () => animals.setPurchasePriceMany([heifer.id], 900),
    setReceiptPhotoUrl: () => receipts.setReceiptPhotoUrl(row('receipts').id, 'f/1.jpg'),
    setStoreMonths: () => groupRules.setStoreMonths(11),
    setSupportRefused: () => support.setSupportRefused('local', true),
    setSupportImageUri: () => support.setSupportImageUri('local', 'file:///a.jpg'),
    setTag: () => animals.setTag(heifer.id, 'UK1'),
    setVatScheme: () => settings.setVatScheme('none'),
    setWeanWeeks: () => groupRules.setWeanWeeks(9),
    setYearEnd: () => settings.setYearEnd('06'),
    takeBack: () => takeBack({ id: death.animalId!, status: 'dead' }),
    takeRows: () => pulled.takeRows('visitors', pulledRow('visitors').visitors),
    touchJobRate: () => jobRates.touchJobRate(row('job_rates').id),
    unarchiveWorker: () => workers.unarchiveWorker('Ann'),
    updateBill: () => bills.updateBill('kept', { payee: 'Vets', dueDate: soon }),
    updateCropInput: () => cropInputs.updateCropInput('ci-1', { kind: 'seed', product: 'Barley', purchasedAt: today }),
    updateJobRate: () => jobRates.updateJobRate(row('job_rates').id, { description: 'Mowing', rate: 1, unit: 'acre' }),
    updateShift: () => shifts.updateShift(row('shifts').id, { hours: 1, workedOn: today }),
    welcomeBack: () => workers.welcomeBack('Bob'),
  };

  return saves;
}
