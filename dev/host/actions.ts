import type { AnyRow } from '@/lib/link/merge';
import type { Ask, PullPayload, Reply, SyncActions } from '@/lib/link/messages';
import { settleBusiness, type BusinessSnapshot } from '@/lib/store/money/business';
import type { Synced } from '@/lib/store/schema';
import { keepFile } from './files';
import { digest, first, newCode, newKey, type Host } from './host';
import { forget, pull, push, serve, writeRecords } from './records';

/** Who asks: the phone's own number, and for a farm's data the farm's code. */
export type Asker = { phone: number | undefined; farm: string };
type Answer<A extends keyof SyncActions> = (host: Host, ask: Ask<A>, from: Asker) => Reply<A>;

export class Refused extends Error {
  constructor(
    public status: number,
    message: string,
  ) {
    super(message);
  }
}

/** What only the outside world knows. */
export const notHere = (what: string) => new Refused(501, `${what} isn't available on this service host`);

type Farm = {
  name: string;
  workerCode: string | null;
  business: string | null;
  appointed: number;
  refCode: string;
  referredBy: string | null;
  settingsAt: number;
};
const farmOf = (host: Host, code: string) => first<Farm>(host.db, 'SELECT * FROM farms WHERE code = ?', code)!;

const known = ({ phone }: Asker) => {
  if (phone === undefined) throw new Refused(401, 'Unknown phone');
  return phone;
};

const tell = (column: 'pushToken' | 'region' | 'farmTypes', host: Host, from: Asker, value: string) => {
  host.db.prepare(`UPDATE phones SET ${column} = ? WHERE id = ?`).run(value, known(from));
  return {};
};

export const ACTIONS: { [A in keyof SyncActions]: Answer<A> } = {
  register: (host) => {
    const deviceKey = newKey();
    host.db.prepare('INSERT INTO phones (key) VALUES (?)').run(digest(deviceKey));
    return { deviceKey };
  },
  crash: (host, report) => {
    host.db.prepare('INSERT INTO crashes VALUES (?, ?)').run(new Date().toISOString(), JSON.stringify(report));
    return {};
  },

  forget: (host, { items }, { farm }) => {
    forget(host.db, farm, items);
    return {};
  },
  push: (host, { data, business, taken }, from) => {
    const held = JSON.parse(farmOf(host, from.farm).business ?? 'null') as BusinessSnapshot | null;
    const isNewer = !!business?.updatedAt && business.updatedAt > (held?.updatedAt ?? '');
    const next = held?.changedAt && business?.changedAt ? { ...held, ...settleBusiness(business, held) } : business;
    if (next && isNewer) next.updatedAt = business.updatedAt;
    if (next?.changedAt ? held?.changedAt || isNewer : isNewer)
      host.db.prepare('UPDATE farms SET business = ? WHERE code = ?').run(JSON.stringify(next), from.farm);
    return push(host.db, from.farm, String(from.phone), data as Record<string, AnyRow[]>, taken);
  },
  pull: (host, _, from) => {
    const { data, number } = pull(host.db, from.farm, String(from.phone));
    const { business } = farmOf(host, from.farm);
    const known = business && { business: JSON.parse(business) };
    return { data: { ...data, ...known, ...host.answers.pull?.data } as PullPayload, number };
  },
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
  agentStatus: (host, _, { farm }) => ({ appointed: !!farmOf(host, farm).appointed }),

  create: (host, { name, refCode }, from) => {
    const phone = known(from);
    const joinCode = newCode();
    host.db
      .prepare('INSERT INTO farms (code, name, refCode, referredBy) VALUES (?, ?, ?, ?)')
      .run(joinCode, name, newCode(), refCode ?? null);
    host.db.prepare('INSERT INTO members VALUES (?, ?)').run(joinCode, phone);
    if (host.testHerd && /test farm$/i.test(name))
      for (const [table, rows] of Object.entries(host.testHerd()))
        writeRecords(host.db, joinCode, table as Synced, rows);
    return { joinCode };
  },
  join: (host, _, from) => {
    host.db.prepare('INSERT OR IGNORE INTO members VALUES (?, ?)').run(from.farm, known(from));
    return {};
  },
  testHerd: (host) => ({ on: !!host.testHerd }),
  closeFarm: (host, _, { farm }) => {
    const kept = host.db.prepare(`SELECT m.name FROM sqlite_master m JOIN pragma_table_info(m.name) c ON c.name = 'farm'
      WHERE m.type = 'table'`);
    for (const { name } of kept.all() as { name: string }[])
      host.db.prepare(`DELETE FROM ${name} WHERE farm = ?`).run(farm);
    host.db.prepare('DELETE FROM farms WHERE code = ?').run(farm);
    return {};
  },
  workerCode: (host, _, { farm }) => {
    host.db.prepare('UPDATE farms SET workerCode = COALESCE(workerCode, ?) WHERE code = ?').run(newCode(), farm);
    return { workerCode: farmOf(host, farm).workerCode! };
  },

  supportSend: (host, message, { farm }) => {
    const known = () =>
      first<{ id: string; createdAt: string; imagePath: string | null }>(
        host.db,
        'SELECT id, createdAt, mediaPath AS imagePath FROM messages WHERE farm = ? AND sentAs = ?',
        farm,
        message.id,
      );
    if (!known()) addMessage(host, farm, 'farm', message.body, keepMedia(host, farm, message), message.id);
    const { imagePath, ...sent } = known()!;
    return { ...sent, ...(imagePath && { imagePath }) };
  },
  supportVideoPart: (host, { uploadId, index, base64 }, { farm }) => {
    host.db
      .prepare('INSERT OR REPLACE INTO parts VALUES (?, ?, ?, ?)')
      .run(farm, uploadId, index, Buffer.from(base64, 'base64'));
    return {};
  },
  supportPull: (host, { since }, { farm }) => ({
    messages: (
      host.db
        .prepare('SELECT * FROM messages WHERE farm = ? AND createdAt > ? ORDER BY createdAt')
        .all(farm, since ?? '') as {
        id: string;
        role: 'farm' | 'team';
        body: string;
        createdAt: string;
        mediaPath: string | null;
      }[]
    ).map(({ id, role, body, createdAt, mediaPath }) => ({
      id,
      role,
      body,
      created_at: createdAt,
      has_image: !!mediaPath,
      image_path: mediaPath,
    })),
  }),
  supportMediaLink: (host, { path }, { farm }) => {
    const found = first(host.db, 'SELECT 1 FROM files WHERE path = ? AND farm = ?', path, farm);
    return found ? { url: `/api/photo?path=${encodeURIComponent(path)}&code=${farm}` } : {};
  },

  billAddress: (host, _, { farm }) => ({ address: `${farmOf(host, farm).refCode.toLowerCase()}@bills.tavrel.example` }),
  bills: (host, _, from) => {
    serve(host.db, from.farm, String(from.phone)); // what is given out here is on the phone as after a pull
    const rows = host.db.prepare(`SELECT row FROM records WHERE farm = ? AND tbl = 'bills'`).all(from.farm);
    const bills = (rows as { row: string }[]).map(({ row }) => JSON.parse(row));
    return { bills: bills.filter(({ source, confirmed }) => source && !confirmed) };
  },

  pushToken: (host, { token }, from) => tell('pushToken', host, from, token),
  setCountry: (host, { region }, from) => tell('region', host, from, region),
  setFarmTypes: (host, { types }, from) => tell('farmTypes', host, from, types),
  aboutYou: (host, { name, phone }, from) => {
    host.db.prepare('UPDATE phones SET name = ?, phone = ? WHERE id = ?').run(name, phone, known(from));
    return {};
  },
  referrals: (host, _, { farm }) => referralsOf(host, farm),
  refClaim: (host, { code }, { farm }) => {
    const referrer = first<{ code: string }>(host.db, 'SELECT code FROM farms WHERE refCode = ?', code);
    if (!referrer || referrer.code === farm) throw new Refused(400, "We don't know that code. Check it and try again.");
    host.db.prepare('UPDATE farms SET referredBy = ? WHERE code = ?').run(code, farm);
    return referralsOf(host, farm);
  },
  bcmsHerd: (host) => host.answers.bcmsHerd ?? {},
};

/** Counts the changes of a farm's settings: phones ask for what came since, and two changes may share a moment. */
function nextSettingsTime(host: Host, farm: string) {
  host.db.prepare('UPDATE farms SET settingsAt = settingsAt + 1 WHERE code = ?').run(farm);
  return farmOf(host, farm).settingsAt;
}

/** Keeps what came with a message, and gives its path. */
function keepMedia(host: Host, farm: string, { image, voice, video }: Ask<'supportSend'>) {
  const keep = (ending: string, content: Uint8Array) => keepFile(host, farm, `${newKey()}.${ending}`, content);
  if (image) return keep('jpg', Buffer.from(image.base64, 'base64'));
  if (voice) return keep('m4a', Buffer.from(voice.base64, 'base64'));
  if (video) return keep(video.mediaType === 'video/mp4' ? 'mp4' : 'mov', joinParts(host, farm, video));
  return null;
}

function joinParts(host: Host, farm: string, { uploadId, parts }: { uploadId: string; parts: number }) {
  const found = host.db
    .prepare('SELECT content FROM parts WHERE farm = ? AND upload = ? AND part < ? ORDER BY part')
    .all(farm, uploadId, parts) as { content: Uint8Array }[];
  if (found.length !== parts) throw new Refused(400, 'Part of the video is missing');
  return Buffer.concat(found.map(({ content }) => content));
}

/** Writes a message; a test writes the support team's with it. */
export function addMessage(
  host: Host,
  farm: string,
  role: 'farm' | 'team',
  body: string,
  mediaPath: string | null = null,
  sentAs: string | null = null,
) {
  const last = first<{ at: string | null }>(host.db, 'SELECT MAX(createdAt) AS at FROM messages WHERE farm = ?', farm);
  // No two at one moment, so that "newer than the last" passes none over.
  const at = Math.max(Date.now(), last?.at ? Date.parse(last.at) + 1 : 0);
  host.db
    .prepare('INSERT INTO messages VALUES (?, ?, ?, ?, ?, ?, ?)')
    .run(newKey(), farm, sentAs, role, body, new Date(at).toISOString(), mediaPath);
}

function referralsOf(host: Host, farm: string) {
  const { refCode, referredBy } = farmOf(host, farm);
  const brought = first<{ n: number }>(host.db, 'SELECT COUNT(*) AS n FROM farms WHERE referredBy = ?', refCode)!;
  const referrer = referredBy
    ? first<{ name: string }>(host.db, 'SELECT name FROM farms WHERE refCode = ?', referredBy)
    : undefined;
  return {
    code: refCode,
    link: `https://tavrel.example/r/${refCode}`,
    tier: 'referrer',
    rate: 0.1,
    paying: 0,
    affiliateAfter: 3,
    disabled: false,
    totals: [],
    farms: Array.from({ length: brought.n }, () => ({ joinedAt: new Date().toISOString(), paying: false, earned: 0 })),
    ...(referrer && { referredBy: { name: referrer.name } }),
    canClaim: !referrer,
  };
}
