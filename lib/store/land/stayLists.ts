import type { Handle } from '@/lib/device/sqlite';

const idsOf = (whose: string) => `(SELECT json_group_array(id) FROM (SELECT id FROM animals
  WHERE species || ':' || IFNULL(groupName, '') = REPLACE(groupKey, 'left:', '') AND ${whose} ORDER BY id))`;

/**
 * Lists who went in at the open stays that came without: from an older version, or a service host that knows no lists. That
 * is all of the group, or those who have left the farm, where none are here or others joined the group since ("left:").
 */
export const listWhoWentIn = (db: Pick<Handle, 'run'>) =>
  db.run(`UPDATE grazing SET animalIds = CASE
      WHEN groupKey GLOB '*flock:*' THEN json_array(REPLACE(groupKey, 'left:', ''))
      ELSE COALESCE(NULLIF(${idsOf(`status = 'on_farm' AND groupKey NOT GLOB 'left:*'`)}, '[]'), ${idsOf(`status <> 'on_farm'`)}) END
    WHERE IFNULL(outOn, '') = '' AND animalIds IS NULL`);
