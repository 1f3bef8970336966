import type { Forwarding } from '@/lib/link/forwarding';
import { first, type Answer } from '../host';

const NOTICE = 'made-up-forwarding';

export const inbound: Answer<Forwarding> = (host, { done, recent }, { farm }) => {
  if (done === NOTICE) host.db.prepare('UPDATE forwardings SET isDone = 1 WHERE farm = ?').run(farm);
  const waits = first(host.db, 'SELECT 1 FROM forwardings WHERE farm = ? AND isDone = 0', farm);
  const link = 'https://mail-settings.google.com/mail/made-up';
  return {
    notices: waits ? [{ id: NOTICE, link, account: 'made.up.farm@gmail.example' }] : [],
    duplicates: [],
    recent: recent ? [] : null,
  };
};
