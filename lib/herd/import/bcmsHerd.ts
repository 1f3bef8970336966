import type { Farm } from '@/lib/link/actions';
import { call, getFarmCode } from '@/lib/link/call';

declare module '@/lib/link/actions' {
  interface SyncActions {
    bcmsHerd: { ask: Farm; reply: { takenAt?: string; csv?: string } };
  }
}

/** The farm's cattle as BCMS had them when the service host asked this morning, in the form of its herd file. */
export async function bcmsHerdList(): Promise<{ takenAt?: string; csv: string } | null> {
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const { takenAt, csv } = await call({ action: 'bcmsHerd', joinCode });
  return csv ? { takenAt, csv } : null;
}
