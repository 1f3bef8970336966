import { show, type Button } from './dialogBox';

/** What a dialog says: `tell(...words)`. */
export type Words = readonly [title: string, message: string];

/** Something failed, and this is what to tell the farmer of it. */
export class Told extends Error {
  readonly words: Words;

  constructor(...words: Words) {
    super(words.join(': '));
    this.words = words;
  }
}

/** A plain button is its label; `cancel` marks the safe way out, `destructive` what can't be undone. */
type Option<Label extends string> = Label | (Button & { label: Label });

/**
 * Asks, and gives the label of the pressed button: up to six, in the order given. Going back counts as the button
 * marked `cancel`; a question without one stays until it is answered.
 */
export async function choose<const Label extends string>(
  title: string,
  message: string,
  choices: readonly Option<Label>[],
): Promise<Label> {
  const buttons: Button[] = choices.map((choice) => (typeof choice === 'string' ? { label: choice } : choice));
  return (await show({ title, message, buttons })).pressed as Label;
}

/** Asks before what can't be undone: whether `doIt` was pressed. `keep` is the safe way out. */
export async function isSure(title: string, message: string, doIt: string, keep = 'Keep it') {
  const options = [{ label: keep, style: 'cancel' } as const, { label: doIt, style: 'destructive' } as const];
  return (await choose(title, message, options)) === doIt;
}

/** Says something that needs no answer, and waits until it was read. */
export const tell = async (title: string, message = '', read = 'OK') =>
  void (await show({ title, message, buttons: [{ label: read, style: 'cancel' }] }));

/** Asks for a line of text, or for a number; null when the farmer thinks better of it. */
export async function askText(title: string, message = '', text = '', kind?: 'number'): Promise<string | null> {
  const buttons: Button[] = [{ label: 'Cancel', style: 'cancel' }, { label: 'OK' }];
  const answer = await show({ title, message, buttons, text, isNumber: kind === 'number' });
  return answer.pressed === 'OK' ? (answer.text ?? '') : null;
}
