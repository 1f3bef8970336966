import { useEffect, useState } from 'react';
import { BIG, makeFarm } from '@/dev/farm';
import { todayIso } from '@/lib/base/days';
import { write } from '@/lib/store/db';
import { advanceGroups } from '@/lib/store/groups';
import { insertAll } from '@/lib/store/rows';
import { TABLE_NAMES } from '@/lib/store/schema';
import { Text } from '@/ui/kit/text';

const SLICE = 2000;

async function fill() {
  const rows = makeFarm({ today: todayIso(), cattle: BIG });
  await write(async (db) => {
    for (const table of TABLE_NAMES)
      for (let from = 0; from < rows[table].length; from += SLICE)
        await insertAll(db, table, rows[table].slice(from, from + SLICE));
  });
  await advanceGroups();
}

/** Puts the biggest farm onto the browser's phone. */
export default function Fill() {
  const [full, setFull] = useState(false);
  useEffect(() => void fill().then(() => setFull(true)), []);
  return <Text>{full ? 'The farm is there' : 'Filling …'}</Text>;
}
