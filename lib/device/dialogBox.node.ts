import type { Answer, Question } from './dialogBox';

/** What the code under test asked, and the answers that a test lays ready for it: a button's label, or what is typed. */
export const asked: Question[] = [];
export const answers: string[] = [];

export async function show(question: Question): Promise<Answer> {
  asked.push(question);
  const { title, buttons, text } = question;
  const [only] = buttons;
  if (only && buttons.length === 1) return { pressed: only.label };
  const answer = answers.shift();
  if (answer !== undefined && buttons.some(({ label }) => label === answer)) return { pressed: answer, text };
  if (answer !== undefined && text !== undefined) return { pressed: 'OK', text: answer };
  throw new Error(`“${title}” was asked, and ${answer === undefined ? 'no answer' : `only “${answer}”`} laid ready.`);
}
