import type { Db } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';
import type { Action, Ask, Reply, SyncActions } from './actions';
import { ask, type Options } from './ask';
import { NotSent } from './failures';

export { apiHeaders, deviceKey, forgetDeviceKey } from '@/lib/link/phone/deviceKey';

/**
 * The code that names the farm on the service host; null while this phone has no cloud backup. A read that fails is an
 * error: a phone that seems to have no farm would mix two.
 */
export const getFarmCode = async (open?: Db) => (await meta('farmCode', open)) || null;

/** Asks one of the actions at /api/sync. */
export const call = <A extends Action>(body: { action: A } & Ask<A>, options?: Options): Promise<Reply<A>> =>
  ask<SyncActions[A]>('/api/sync', body, { keyless: true, ...options });

/** Asks about the farm's data that the service host keeps. */
export async function farmCall<A extends Action>(
  action: A,
  fields?: Omit<Ask<A>, 'joinCode'>,
  options?: Options,
): Promise<Reply<A>> {
  const joinCode = await getFarmCode();
  if (!joinCode) throw new NotSent(new Error('Turn on cloud backup first (More → Your data)'));
  return call({ action, joinCode, ...fields } as unknown as { action: A } & Ask<A>, options);
}

/** Asks what needs no farm. */
export const phoneCall = <A extends Action>(action: A, fields?: Ask<A>) =>
  call({ action, ...fields } as unknown as { action: A } & Ask<A>);
