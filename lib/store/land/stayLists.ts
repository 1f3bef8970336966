import type { Handle } from '@/lib/device/sqlite';

const idsOf = (whose: string) => `(SELECT json_group_array(id) FROM (SELECT id FROM animals
  WHERE species || ':' || IFNULL(groupName, '') = REPLACE(groupKey, 'left:', '') AND ${whose} ORDER BY id))`;

/**
 * Who went in, in SQL, at an open stay without its list: from an older version, or a service host that knows no lists. That is
 * all of the group, or those who have left the farm, where none are here or others joined the group since ("left:").
 */
export const ALL_OF_IT = `CASE
  WHEN groupKey GLOB '*flock:*' THEN json_array(REPLACE(groupKey, 'left:', ''))
  ELSE COALESCE(NULLIF(${idsOf(`status = 'on_farm' AND groupKey NOT GLOB 'left:*'`)}, '[]'), ${idsOf(`status <> 'on_farm'`)}) END`;

/** Writes that down, before some of them grow up: once the farm's other phones have been heard, who may know better. */
export const listWhoWentIn = (db: Pick<Handle, 'run'>) =>
  db.run(`UPDATE grazing SET animalIds = ${ALL_OF_IT} WHERE IFNULL(outOn, '') = '' AND animalIds IS NULL`);
