import { toIsoDay } from '@/lib/base/format';
import { write, type Db } from '@/lib/store/db';
import { addMedicinePurchase } from '@/lib/store/health/medicines';
import { addInputsFrom } from '@/lib/store/land/cropInputs';
import type { PaperLines } from './papers';

type Paper = { supplier: string; purchasedAt: string } & (
  { source: 'bill'; billId: string } | { source: 'receipt'; receiptId: string }
);

/** Puts the medicines, seed, fertiliser and spray on a bill or receipt into the farm's records of them. */
export const saveLines = ({ medicines, inputs }: PaperLines, paper: Paper, open?: Db) =>
  write(async (db) => {
    const { supplier, purchasedAt } = paper;
    for (const { product, quantity, batch, expiry } of medicines) {
      if (!product) continue;
      const details = { quantity, batch: batch?.toUpperCase(), expiry: toIsoDay(expiry) ?? expiry };
      await addMedicinePurchase({ ...details, product, purchasedAt, supplier }, db);
    }
    await addInputsFrom(inputs, paper, db);
  }, open);
