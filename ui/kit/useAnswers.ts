import { useCallback, useState } from 'react';

/**
 * What a form has been told so far. A control of the kit takes its answer by name: `{...picked('dob')}`, or
 * `{...typed('notes')}` for a box to type in. `answer` is for all else, and sets several at once; a function makes them from
 * the answers as they are by then.
 */
export function useAnswers<Answers extends object>(start: Answers | (() => Answers)) {
  const [answers, set] = useState(start);
  const answer = useCallback(
    (more: Partial<Answers> | ((was: Answers) => Partial<Answers>)) =>
      set((was) => ({ ...was, ...(typeof more === 'function' ? more(was) : more) })),
    [],
  );
  const to =
    <Name extends keyof Answers>(name: Name) =>
    (value: Answers[Name]) =>
      set((was) => ({ ...was, [name]: value }));
  return {
    answers,
    answer,
    picked: <Name extends keyof Answers>(name: Name) => ({ value: answers[name], onChange: to(name) }),
    typed: <Name extends keyof Answers>(name: Name) => ({ value: answers[name], onChangeText: to(name) }),
  };
}

export type Form<Answers extends object> = ReturnType<typeof useAnswers<Answers>>;
