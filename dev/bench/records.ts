import { fillFarm } from '@/dev/farm';
import { recordEntries } from '@/lib/records/entries';
import { recordsOverview } from '@/lib/records/overview';
import { bareReads, onBigFarm } from './bigFarm';
import { compare, timed } from './measure';

/** The assurance records of the biggest farm. */
export const benchRecords = () =>
  onBigFarm(fillFarm, async () => {
    // The hub counts most of them; the holding register's lines follow from each beast's reports.
    const counted = await bareReads(`animals WHERE species = 'cattle'`, 'reports');
    const treatments = await bareReads('treatments');
    const medicines = timed(() => recordEntries('administration'));
    return [
      await compare('the records hub', timed(recordsOverview), 3, counted, 'bare reads of its rows'),
      await compare('the medicine record', medicines, 3, treatments, 'a bare read of its rows'),
    ];
  });
