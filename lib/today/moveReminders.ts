import { addDays, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { animalLabel } from '@/lib/store/herd/animals';
import { upcomingGroupMoves, type GroupMove, type MoveDecision, type UpcomingMove } from '@/lib/store/herd/groups';
import { animalScreen, withBreed } from './cattleReminders';
import { byDay, type Circumstances, type ReminderItem, type Reminding } from './reminderTimes';

/** The steps up that wait for the farmer: their words, their list, and the group that "Move now" moves the animal to. */
const DECISIONS: Record<MoveDecision, { title: string; one: string; many: string; focus: string; to?: string }> = {
  decision: {
    title: 'Breeding or finishing?',
    one: 'is old enough to finish. Keeping her to breed, or finishing her?',
    many: 'heifers are old enough to finish. Keeping them to breed, or finishing them?',
    focus: 'decide',
  },
  decideSteer: {
    title: 'Ready to finish?',
    one: "is old enough to finish. Move it when you're ready.",
    many: "steers are old enough to finish. Move them when you're ready.",
    focus: 'finish',
    to: 'Finishers',
  },
  decideWean: {
    title: 'Ready to wean?',
    one: "is old enough to wean. Move it when you're ready.",
    many: "calves are old enough to wean. Move them when you're ready.",
    focus: 'wean',
    to: 'Youngstock',
  },
  decideStore: {
    title: 'Ready to go to stores?',
    one: "is old enough to go to stores. Move it when you're ready.",
    many: "youngstock are old enough to go to stores. Move them when you're ready.",
    focus: 'store',
    to: 'Store cattle',
  },
};

const isDecision = (to: UpcomingMove['to']): to is MoveDecision => to in DECISIONS;

/** One reminder for each day and step. Seen from yesterday, today's are still ahead, as they are until nine. */
export async function groupMoves({ now }: Circumstances): Promise<ReminderItem[]> {
  const yesterday = addDays(todayIso(), -1);
  return byDay(await upcomingGroupMoves(121, yesterday), 0, now).flatMap(({ when, items }) =>
    [...groupBy(items, ({ to }) => to)].map(([to, moves]) => ({
      ...(isDecision(to) ? toDecide(DECISIONS[to], moves) : toHappen(to, moves)),
      when,
    })),
  );
}

function toDecide({ title, one, many, focus, to }: (typeof DECISIONS)[MoveDecision], moves: UpcomingMove[]): Reminding {
  const [animal, ...others] = moves;
  if (!animal || others.length) {
    const data = { screen: `/livestock?focus=${focus}` } as const;
    const about = { list: focus, ids: moves.map(({ id }) => id) };
    return { title, body: `${moves.length} ${many}`, category: 'deadline', data, about };
  }
  const data = { animalIds: [animal.id], screen: animalScreen(animal.id) };
  const body = `${withBreed(animal)} ${one}`;
  return to ? { title, body, category: 'move', data: { ...data, to } } : { title, body, category: 'heifer', data };
}

const toHappen = (group: string, moves: UpcomingMove[]) =>
  moved(group, `${haveReachedTheAge(moves)} — moved into ${group}.`, ' Time to wean off milk.');

/** The notices of moves that have just been made, one for each group. */
export const movesMade = (moves: readonly GroupMove[]) =>
  [...groupBy(moves, ({ to }) => to)].map(([group, joining]) => {
    const cattle = joining.map(({ tag, breed }) => ({ tag: animalLabel({ tag, damTag: null }), breed }));
    const { body, ...notice } = moved(
      group,
      `${haveReachedTheAge(cattle)} and ${joining.length === 1 ? 'is' : 'are'} now in ${group}.`,
      ' Time to wean them off milk.',
    );
    return { ...notice, body: `${body} Move them on the farm to match.` };
  });

const moved = (group: string, text: string, wean: string): Reminding => ({
  title: `Moved into ${group}`,
  body: group === 'Youngstock' ? text + wean : text,
  category: 'open',
  data: { screen: '/livestock?focus=moved' },
});

function haveReachedTheAge(cattle: readonly { tag: string; breed: string | null }[]) {
  const [animal, ...others] = cattle;
  return animal && !others.length
    ? `${withBreed(animal)} has reached the age`
    : `${cattle.length} cattle have reached the age`;
}
