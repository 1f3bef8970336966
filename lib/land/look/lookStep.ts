import type { StockGroup } from '@/lib/store/herd/stockGroups';
import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { TASKS } from '@/lib/store/land/jobTasks';
import type { LookItem } from './farmLook';

const isSame = (one: string, other?: string) => one.toLowerCase() === other?.toLowerCase();

type Places = readonly FieldRecord[];

/** The first of the farm's fields that an item is about; none where it names only buildings, or what isn't there. */
export const fieldOf = ({ fields }: LookItem, places: Places) =>
  places.find((place) => !isBuilding(place) && fields.some((name) => isSame(name, place.name)));

/** What the farmer can do about an item at once: the button's title, and the screen that it opens. */
export function stepFor({ fields, action }: LookItem, places: Places, groups: readonly StockGroup[]) {
  if (!action) return null;
  const called = (name?: string) => places.find((place) => isSame(place.name, name));
  const place = called(action.field) ?? called(fields[0]);
  switch (action.kind) {
    case 'move': {
      const group = groups.find(({ label }) => isSame(label, action.group));
      return {
        title: 'Move them',
        to: {
          pathname: '/field-move' as const,
          params: { ...(group && { group: group.key }), ...(place && { to: place.id }) },
        },
      };
    }
    case 'job': {
      const task = TASKS.find(({ key }) => key === action.task);
      return {
        title: 'Send the job',
        to: {
          pathname: '/field-job' as const,
          params: { ...(place && { fields: place.id }), ...(task && { task: task.key }) },
        },
      };
    }
    case 'field':
      return (
        place && {
          title: `Open ${place.name}`,
          to: { pathname: isBuilding(place) ? ('/building' as const) : ('/field' as const), params: { id: place.id } },
        }
      );
  }
}
