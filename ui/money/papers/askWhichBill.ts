import { choose } from '@/lib/device/dialogs';
import { billsLike, type ReceiptAnswers } from '@/lib/money/papers/receiptForm';

/** Asks which bill a receipt paid: null in `billId` where it is another purchase. Not asked where no bill is like it. */
export async function askWhichBill(answers: ReceiptAnswers) {
  const like = await billsLike(answers).catch(() => []); // the save itself tells what is wrong
  for (const { id, question } of like) {
    const another = id === like.at(-1)!.id ? [] : (['It paid another bill'] as const);
    const answer = await choose(...question, ["It's another purchase", ...another, 'It did']);
    if (answer !== 'It paid another bill') return { billId: answer === 'It did' ? id : null };
  }
  return undefined;
}
