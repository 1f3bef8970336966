import { fmtMoney } from '@/lib/base/format';
import type { RecoverDoc } from '@/lib/books/lists/billDocument';
import { Refused } from '@/lib/link/failures';
import type { Forwarding } from '@/lib/link/papers/forwarding';
import { keepFile } from '../files';
import { first, type Answer } from '../host';
import { plainPdf } from '../plainPdf';
import { recordsOf } from '../play';

const NOTICE = 'made-up-forwarding';

export const inbound: Answer<Forwarding | RecoverDoc> = (host, body, from) =>
  body.action === 'recoverDoc' ? recoverDoc(host, body, from) : forwarding(host, body, from);

const forwarding: Answer<Forwarding> = (host, { done, recent }, { farm }) => {
  if (done === NOTICE) host.db.prepare('UPDATE forwardings SET isDone = 1 WHERE farm = ?').run(farm);
  const waits = first(host.db, 'SELECT 1 FROM forwardings WHERE farm = ? AND isDone = 0', farm);
  const link = 'https://mail-settings.google.com/mail/made-up';
  return {
    notices: waits ? [{ id: NOTICE, link, account: 'made.up.farm@gmail.example' }] : [],
    duplicates: [],
    recent: recent ? [] : null,
  };
};

/** Plays that each bill which came by e-mail still has that e-mail, with a document made up from the bill. */
const recoverDoc: Answer<RecoverDoc> = (host, { billId }, { farm }) => {
  const bill = recordsOf(host, farm, 'bills').find(({ id, source }) => id === billId && source === 'email');
  if (!bill) throw new Refused(404, { error: 'not_held' });
  const { payee, reference, amount } = bill;
  const paper = plainPdf(['A made-up bill', payee, reference ?? '', amount === null ? '' : fmtMoney(amount)]);
  return { docPath: keepFile(host, farm, `${billId}.pdf`, paper) };
};
