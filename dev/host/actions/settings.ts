import { farmOf } from '../asker';
import type { Actions, Host } from '../host';

export const settings: Actions<'settingsPush' | 'settingsPull'> = {
  settingsPush: (host, { settings }, { farm, phone = 0 }) => {
    // A phone that got no reply sends the same again; what another phone has set since then must stay.
    const isNews = host.db.prepare(`INSERT INTO settings_sent VALUES (?, ?, ?, ?)
      ON CONFLICT DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`);
    for (const [key, { value = null }] of Object.entries(settings))
      if (isNews.run(farm, phone, key, value).changes) keepSetting(host, farm, key, value);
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

/** Phones ask for what came since. So changes are counted, not timed: two may share a moment. */
export function keepSetting(host: Host, farm: string, key: string, value: string | null) {
  host.db.prepare('UPDATE farms SET settingsAt = settingsAt + 1 WHERE code = ?').run(farm);
  const { settingsAt } = farmOf(host, farm);
  host.db.prepare('INSERT OR REPLACE INTO settings VALUES (?, ?, ?, ?)').run(farm, key, value, settingsAt);
}
