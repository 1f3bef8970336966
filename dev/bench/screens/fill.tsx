import { useEffect, useState } from 'react';
import { BIG, fillFarm } from '@/dev/farm';
import { todayIso } from '@/lib/base/days';
import { advanceGroups } from '@/lib/store/herd/groups';
import { Text } from '@/ui/kit/text';

async function fill() {
  await fillFarm({ today: todayIso(), cattle: BIG });
  await advanceGroups();
}

/** Puts the biggest farm onto the browser's phone. */
export default function Fill() {
  const [full, setFull] = useState(false);
  useEffect(() => void fill().then(() => setFull(true)), []);
  return <Text>{full ? 'The farm is there' : 'Filling …'}</Text>;
}
