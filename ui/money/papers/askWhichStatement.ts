import { choose } from '@/lib/device/dialogs';
import { statementsLike, type MoneyInAnswers } from '@/lib/money/papers/moneyInForm';

/**
 * Asks whether a milk statement that came by e-mail is one in the books, and gives the id of that: undefined where it is
 * another one, and null where the farmer goes back to the form.
 */
export async function askWhichStatement(milkId: string, answers: MoneyInAnswers) {
  const like = await statementsLike(milkId, answers).catch(() => []); // the save itself tells what is wrong
  for (const { id, question } of like) {
    const options = [{ label: 'Go back', style: 'cancel' }, "It's another one", "It's that one"] as const;
    const answer = await choose(...question, options);
    if (answer === 'Go back') return null;
    if (answer === "It's that one") return id;
  }
  return undefined;
}
