import type { Answer, Question } from './dialogBox';

export type Drawn = Question & { id: number; answer: (answer: Answer) => void };

let count = 0;
let waiting: readonly Drawn[] = [];
const listeners = new Set<() => void>();

function change(next: readonly Drawn[]) {
  waiting = next;
  for (const listener of [...listeners]) listener();
}

/** Leaves a question to `ui/kit/Dialogs`, which draws one at a time. One asked before that is there waits for it. */
export const draw = (question: Question) =>
  new Promise<Answer>((resolve) => {
    const drawn: Drawn = {
      ...question,
      id: ++count,
      answer: (answer) => {
        change(waiting.filter((other) => other !== drawn));
        resolve(answer);
      },
    };
    change([...waiting, drawn]);
  });

export const firstDrawn = () => waiting[0];

export function onDrawn(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
