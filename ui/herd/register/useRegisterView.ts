import { useCallback, useState } from 'react';
import { NOTHING_SET, type ChangeView } from './registerView';

/** What is set on a register's list, and the function that changes parts of it. */
export function useRegisterView() {
  const [view, setView] = useState(NOTHING_SET);
  const change: ChangeView = useCallback((next) => setView((was) => ({ ...was, ...next(was) })), []);
  return [view, change] as const;
}
