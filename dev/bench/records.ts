import { BIG, fillFarm } from '@/dev/farm';
import { todayIso } from '@/lib/base/days';
import { recordEntries } from '@/lib/records/entries';
import { recordsOverview } from '@/lib/records/overview';
import { compare, type Measured } from './measure';
import { bareRead, onFarm } from './store';

/** The assurance records of the biggest farm, each against one bare read of the rows that it needs. */
export const benchRecords = (): Promise<Measured[]> =>
  onFarm(
    () => fillFarm({ today: todayIso(), cattle: BIG }),
    async () => {
      // The hub counts most of them; the holding register's lines follow from each beast's reports.
      const [cattle, reports, treatments] = [
        await bareRead(`animals WHERE species = 'cattle'`),
        await bareRead('reports'),
        await bareRead('treatments'),
      ];
      const against = 'bare reads of its rows';
      const hub = await compare(recordsOverview, async () => [await cattle(), await reports()], 2);
      const longest = await compare(() => recordEntries('administration'), treatments, 2);
      return [
        { name: 'the records hub', against, ...hub },
        { name: 'the medicine record', against, ...longest },
      ];
    },
  );
