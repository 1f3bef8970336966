import { watched } from '@/lib/base/watched';
import type { Answer, Question } from './dialogBox';

export type Drawn = Question & { id: number; answer: (answer: Answer) => void };

/** For so long after a question or a step appears it takes no tap, in ms: the second of two quick ones may land on it. */
export const SLIP = 350;

let count = 0;

/** The questions that `ui/kit/Dialogs` draws, one at a time. One asked before that is there waits for it. */
export const drawnDialogs = watched<readonly Drawn[]>([]);

export const draw = (question: Question) =>
  new Promise<Answer>((resolve) => {
    const drawn: Drawn = {
      ...question,
      id: ++count,
      answer: (answer) => {
        drawnDialogs.set(drawnDialogs.get().filter((other) => other !== drawn));
        resolve(answer);
      },
    };
    drawnDialogs.set([...drawnDialogs.get(), drawn]);
  });
