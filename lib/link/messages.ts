import type { BusinessSnapshot } from '@/lib/store/money/business';
import type { LedgerUpdate } from '@/lib/store/money/ledgerSent';
import type { Row, Synced } from '@/lib/store/schema';
import type { SupportWireMessage } from '@/lib/store/talk/support';

/**
 * What the phone asks of the service host and reads of its replies, an action a line. A reply comes from outside: what
 * it may lack is optional, and nobody reads more of it than stands here.
 */
export type SyncActions = {
  register: { ask: object; reply: { deviceKey?: string } };
  crash: { ask: object; reply: object };

  // The farm's records
  forget: { ask: Farm & { items: RowRef[] }; reply: object };
  push: { ask: Farm & { data: FarmRows; business?: BusinessSnapshot; taken?: number }; reply: { upserted?: number } };
  pull: { ask: Farm; reply: { data?: PullPayload; number?: number } };
  settingsPush: { ask: Farm & { settings: SettingsDelta }; reply: object };
  settingsPull: { ask: Farm & { since: string }; reply: { settings?: SettingsDelta; now?: string } };
  agentStatus: { ask: Farm; reply: { appointed?: boolean } };

  // Which farm this phone is on
  create: { ask: { name: string; refCode?: string }; reply: { joinCode?: string; suggestedReferrer?: Referrer } };
  join: { ask: Farm; reply: object };
  testHerd: { ask: object; reply: { on?: boolean } };
  closeFarm: { ask: Farm; reply: object };
  workerCode: { ask: Farm; reply: { workerCode?: string } };

  // The conversation with the support team
  supportSend: {
    ask: Farm & {
      /** The queued message's id, by which the host knows a repeat. */
      id: string;
      body: string;
      image?: { base64: string; mediaType: 'image/jpeg' };
      voice?: { base64: string; seconds: number };
      video?: { uploadId: string; parts: number; mediaType: 'video/mp4' | 'video/quicktime' };
    };
    reply: { id?: string; createdAt?: string; imagePath?: string };
  };
  supportVideoPart: { ask: Farm & { uploadId: string; index: number; base64: string }; reply: object };
  supportPull: { ask: Farm & { since: string | null; markRead: boolean }; reply: { messages?: SupportWireMessage[] } };
  supportMediaLink: { ask: Farm & { path: string }; reply: { url?: string } };

  // Bills by e-mail
  billAddress: { ask: Farm; reply: { address?: string } };
  bills: { ask: Farm; reply: { bills?: Partial<Row<'bills'>>[] } };

  // What the phone tells of itself and its farm
  pushToken: { ask: { token: string }; reply: object };
  aboutYou: { ask: { name: string; phone: string; joinCode?: string }; reply: object };
  setCountry: { ask: { region: string }; reply: object };
  setFarmTypes: { ask: { types: string }; reply: object };
  referrals: { ask: Farm; reply: ReferralStatus };
  refClaim: { ask: Farm & { code: string }; reply: ReferralStatus };
  bcmsHerd: { ask: Farm; reply: { takenAt?: string; csv?: string } };
};

export type Action = keyof SyncActions;
export type Ask<A extends Action> = SyncActions[A]['ask'];
export type Reply<A extends Action> = SyncActions[A]['reply'] & { error?: string };

type Farm = { joinCode: string };

export type RowRef = { table: string; id: string };
export type FarmRows = { [T in Synced]?: Row<T>[] };

/** Setting key to its value; null where it isn't set. */
export type SettingsDelta = Record<string, { value?: string | null }>;

export type Referrer = { code?: string; name?: string };

/** How the farm stands with the farms that it told of the app. Sums are in pence, or the currency's own smallest coin. */
export type ReferralStatus = {
  code: string;
  link: string;
  tier: string;
  /** The farm's share of what the others pay, as a fraction. */
  rate: number;
  paying: number;
  /** How many paying farms make the next tier. */
  affiliateAfter: number;
  disabled: boolean;
  /** One a currency, the main one first. */
  totals: { currency?: string; earned: number; paid: number; owed: number; ready?: number; payable: boolean }[];
  payoutMin?: number;
  quarterMin?: number;
  /** How long a farm's payment can still be taken back. */
  holdDays?: number;
  farms: { joinedAt: string; paying: boolean; earned: number }[];
  referredBy?: { name: string } | null;
  /** The farm can still say who told it. */
  canClaim: boolean;
};

/** The farm as the service host holds it. Any part may be missing, and then changes nothing. */
export type PullPayload = { [T in Synced]?: Partial<Row<T>>[] } & {
  jobReplies?: Omit<Row<'job_replies'>, 'seen'>[];
  business?: BusinessSnapshot;
  ledger?: LedgerUpdate;
  ctsBirths?: { animalId: string; inBatch?: boolean; note?: string | null }[];
  tombstones?: RowRef[];
};

/** The bodies and replies of the service host's other paths. */
export type Paths = {
  '/api/photo': { ask: Farm & { receiptId: string; imageBase64: string }; reply: { path?: string } };
  '/api/transcribe': { ask: { audioBase64: string; mimeType: 'audio/m4a' }; reply: { text?: string } };
  '/api/inbound': {
    ask: Farm & { action: 'forwarding'; sweep: true; done?: string; recent?: true };
    reply: { notices?: ForwardingNotice[]; duplicates?: unknown[]; recent?: unknown[] | null };
  };
};

export type ForwardingNotice = { id: string; link: string; account?: string | null };
