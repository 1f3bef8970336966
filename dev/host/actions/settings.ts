import { farmOf } from '../asker';
import type { Actions, Host } from '../host';

export const settings: Actions<'settingsPush' | 'settingsPull'> = {
  settingsPush: (host, { settings }, { farm, phone = 0 }) => {
    const at = nextSettingsTime(host, farm);
    const write = host.db.prepare('INSERT OR REPLACE INTO settings VALUES (?, ?, ?, ?)');
    // A phone that got no reply sends the same again; what another phone has set since then must stay.
    const isNews = host.db.prepare(`INSERT INTO settings_sent VALUES (?, ?, ?, ?)
      ON CONFLICT DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`);
    for (const [key, { value = null }] of Object.entries(settings))
      if (isNews.run(farm, phone, key, value).changes) write.run(farm, key, value, at);
    return {};
  },
  settingsPull: (host, { since }, { farm, phone = 0 }) => {
    host.db.prepare('DELETE FROM settings_sent WHERE farm = ? AND phone = ?').run(farm, phone); // it had its replies
    const found = host.db
      .prepare('SELECT key, value FROM settings WHERE farm = ? AND at > ?')
      .all(farm, Number(since) || 0) as { key: string; value: string | null }[];
    const { settingsAt } = farmOf(host, farm);
    return { settings: Object.fromEntries(found.map(({ key, value }) => [key, { value }])), now: String(settingsAt) };
  },
};

/** Counts the changes of a farm's settings: phones ask for what came since, and two changes may share a moment. */
function nextSettingsTime(host: Host, farm: string) {
  host.db.prepare('UPDATE farms SET settingsAt = settingsAt + 1 WHERE code = ?').run(farm);
  return farmOf(host, farm).settingsAt;
}
