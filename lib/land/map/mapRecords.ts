import { badgeContext } from '@/lib/store/land/fieldBadges';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { listJobs } from '@/lib/store/land/fieldJobs';
import { listBuildings, listFields } from '@/lib/store/land/fields';
import { latestReplies } from '@/lib/store/land/jobReplies';
import { savedColourBy } from './colourings';

/** What the farm map stands on: it is drawn as soon as this is there. */
export async function readLand() {
  const [fields, buildings] = await Promise.all([listFields(), listBuildings()]);
  return { fields, buildings };
}
export type Land = Awaited<ReturnType<typeof readLand>>;

/** What was done on the land, who grazes where and the contractors' jobs. */
export async function readRecorded() {
  const [events, context, jobs, replies, colourBy] = await Promise.all([
    listFieldEvents(),
    badgeContext(),
    listJobs(),
    latestReplies(),
    savedColourBy(),
  ]);
  return { events, context, jobs, replies, colourBy };
}
export type Recorded = Awaited<ReturnType<typeof readRecorded>>;

/** The same with the rain of the last two days, which isn't in the records. */
export const withRain = (recorded: Recorded, rain48: number | null = null): Recorded => ({
  ...recorded,
  context: { ...recorded.context, rain48 },
});
