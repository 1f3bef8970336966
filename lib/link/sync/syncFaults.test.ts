import { expect, test } from 'vitest';
import { animal, born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { writeRecords } from '@/dev/host/records';
import { onPhone } from '@/dev/onPhone';
import { withFault } from '@/dev/wholeOrNot';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { getDb } from '@/lib/store/db';
import { getAnimal, setAnimalGroup, setTag } from '@/lib/store/herd/animals';
import { getField, saveField } from '@/lib/store/land/fields';
import { syncNow } from './sync';

freshFarm();
const host = freshHost();

test('whichever statement of a run fails, no edit of either phone is lost', { timeout: 120_000 }, async () => {
  const { id } = await born('UK1');
  const { id: field } = await saveField({ name: 'Top' });
  const farm = await createFarmBackup('Hill Farm');
  const onPartners = <T>(work: () => Promise<T>) => onPhone('partner', work);
  await onPartners(() => joinFarm(farm));
  const read = async () => {
    const [animal, land] = [await getAnimal(id), await getField(field)];
    return [animal!.groupName, animal!.tag, land!.crop, land!.notes];
  };

  for (let at = 1, failed = true; failed; at++) {
    await setAnimalGroup(id, `group ${at}`);
    await saveField({ id: field, crop: `crop ${at}` });
    await syncNow();
    await onPartners(async () => {
      await setTag(id, `UK${at}`);
      await saveField({ id: field, notes: `note ${at}` });
      await getDb();
      ({ failed } = await withFault(at, syncNow));
      await syncNow();
    });
    await syncNow();
    const wanted = [`group ${at}`, `UK${at}`, `crop ${at}`, `note ${at}`];
    expect({ at, here: await read(), there: await onPartners(read) }).toEqual({ at, here: wanted, there: wanted });
  }
});

test('a phone whose first records were cut off undoes nothing that others changed meanwhile', async () => {
  const { id } = await born('UK1');
  const farm = await createFarmBackup('Hill Farm');
  for (let at = 1, failed = true; failed; at++) {
    const newcomer = `newcomer ${at}`;
    await onPhone(newcomer, async () => {
      await getDb();
      ({ failed } = await withFault(at, () => joinFarm(farm)));
    });
    await setTag(id, `UK${at}`);
    await syncNow();
    await onPhone(newcomer, async () => {
      await joinFarm(farm).catch(() => {});
      await syncNow();
    });
    await syncNow();
    expect({ at, tag: (await getAnimal(id))!.tag }).toEqual({ at, tag: `UK${at}` });
  }
});

test('a calf that a phone brings to a farm keeps its sex, though a list has it there meanwhile and the answer is lost', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('newcomer', async () => {
    const { id, tag } = await born('UK341234100017', { sex: 'male', dob: '2027-01-01' });
    host.fault = (_, action) => {
      if (action !== 'push') return undefined;
      host.fault = () => undefined;
      const listed = animal({ id, tag, dob: '2027-01-01', createdAt: '2027-01-01T08:00:00.500Z' });
      writeRecords(host.db, farm, 'animals', [listed]);
      return 'reply lost';
    };
    await joinFarm(farm).catch(() => {});
    for (let run = 0; run < 3; run++) await syncNow();
    expect(await getAnimal(id)).toMatchObject({ sex: 'male' });
  });
});
