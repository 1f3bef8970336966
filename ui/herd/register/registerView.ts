import type { FocusKey } from '@/lib/herd/register/focusLists';
import { NO_FILTERS, type RegisterFilters, type RegisterOrder } from '@/lib/herd/register/register';

/** What the farmer has set on the register's list. */
export type RegisterView = {
  text: string;
  filters: RegisterFilters;
  order: RegisterOrder;
  filtering: boolean;
  picking: boolean;
  picked: ReadonlySet<string>;
  /** The focus list in which picking was ended; another list begins with it again. */
  endedIn?: FocusKey | '';
  /** What the last bulk action did. */
  report: string;
};

export type ChangeView = (change: (view: RegisterView) => Partial<RegisterView>) => void;

export const NOTHING_SET: RegisterView = {
  text: '',
  filters: NO_FILTERS,
  order: 'age',
  filtering: false,
  picking: false,
  picked: new Set(),
  report: '',
};
