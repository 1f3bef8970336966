/**
 * What the phone asks at /api/sync and reads of the replies, by action. Each file adds its own where it asks them:
 *
 *   declare module '@/lib/link/actions' {
 *     interface SyncActions {
 *       bcmsHerd: { ask: Farm; reply: { takenAt?: string; csv?: string } };
 *     }
 *   }
 *
 * A reply comes from outside: what it may lack is optional, and nobody reads more of it than stands there.
 */
export interface SyncActions {
  /** Gives a new phone its key; the one request made without. */
  register: { ask: object; reply: { deviceKey?: string } };
}

export type Action = keyof SyncActions;
export type Ask<A extends Action> = SyncActions[A]['ask'];
export type Reply<A extends Action> = SyncActions[A]['reply'] & { error?: string };

/** Names the farm that a request is about. */
export type Farm = { joinCode: string };
