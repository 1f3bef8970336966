import { save, type Db } from '@/lib/store/db';
import { metasOrNone, setMeta } from '@/lib/store/meta';

/** The farm's own ages for each step up the age groups, and whether a step happens by itself or waits for the farmer. */

export const DEFAULT_WEAN_WEEKS = 8;
export const DEFAULT_STORE_MONTHS = 12;
const DEFAULT_FINISH = { female: 16, male: 18 };

export type GroupMoveKind = 'heifer' | 'steer' | 'wean' | 'store';
export type GroupMoveRule = 'auto' | 'ask';
export type MoveRuleSet = Record<GroupMoveKind, GroupMoveRule>;
export type FinishAges = { female: number; male: number };
export type GroupRules = { weanWeeks: number; storeMonths: number; finish: FinishAges; moves: MoveRuleSet };

const MOVES = {
  heifer: { key: 'heiferFinish', rule: 'ask' },
  steer: { key: 'steerFinish', rule: 'auto' },
  wean: { key: 'weanMove', rule: 'auto' },
  store: { key: 'storeMove', rule: 'auto' },
} as const satisfies Record<GroupMoveKind, { key: string; rule: GroupMoveRule }>;

const KEYS = [
  'weanWeeks',
  'storeMonths',
  'finishAgeFemale',
  'finishAgeMale',
  'finishAgeMonths', // one age for both, from older versions: only ever read
  'heiferFinish',
  'steerFinish',
  'weanMove',
  'storeMove',
] as const;

/** All the settings in one read. */
export async function groupRules(open?: Db): Promise<GroupRules> {
  const stored = await metasOrNone(KEYS, open);
  const age = (number: number | null) => (number && number > 0 ? number : null);
  const move = (kind: GroupMoveKind): GroupMoveRule => {
    const rule = stored[MOVES[kind].key];
    return rule === 'auto' || rule === 'ask' ? rule : MOVES[kind].rule;
  };
  const finish = age(stored.finishAgeMonths);
  return {
    weanWeeks: age(stored.weanWeeks) ?? DEFAULT_WEAN_WEEKS,
    storeMonths: age(stored.storeMonths) ?? DEFAULT_STORE_MONTHS,
    finish: {
      female: age(stored.finishAgeFemale) ?? finish ?? DEFAULT_FINISH.female,
      male: age(stored.finishAgeMale) ?? finish ?? DEFAULT_FINISH.male,
    },
    moves: { heifer: move('heifer'), steer: move('steer'), wean: move('wean'), store: move('store') },
  };
}

export const getFinishAges = async () => (await groupRules()).finish;
export const getWeanWeeks = async () => (await groupRules()).weanWeeks;
export const getStoreMonths = async () => (await groupRules()).storeMonths;
export const getMoveRule = async (kind: GroupMoveKind) => (await groupRules()).moves[kind];
export const getHeiferFinish = () => getMoveRule('heifer');

export const setFinishAges = ({ female, male }: FinishAges, open?: Db) =>
  save(async (db) => {
    await setMeta('finishAgeFemale', female, db);
    await setMeta('finishAgeMale', male, db);
  }, open);

export const setMoveRule = (kind: GroupMoveKind, rule: GroupMoveRule, open?: Db) =>
  save((db) => setMeta(MOVES[kind].key, rule, db), open);

export const setHeiferFinish = (rule: GroupMoveRule, open?: Db) => setMoveRule('heifer', rule, open);

// These two give no notice: they travel with the next exchange of settings.

export const setWeanWeeks = (weeks: number, open?: Db) => setMeta('weanWeeks', weeks, open);

export const setStoreMonths = (months: number, open?: Db) => setMeta('storeMonths', months, open);
