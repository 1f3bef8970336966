/*
 * Answers the app's requests, each within one database transaction. `answer` opens it and turns a
 * refusal into a status and reply; `answerAt` finds out who asks, brings the farm's morning up to
 * date, and then gives either an answer laid ready on the host or the path's own. Handlers can
 * therefore write freely and throw `Refused` to undo it.
 */
import type { Path } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { doMorning } from './agent';
import { known, lastFarmOf, memberOf, phoneOf } from './asker';
import type { Asker, Host, Laid, Page } from './host';
import { desk } from './paths/desk';
import { gov } from './paths/gov';
import { herdImport } from './paths/herd-import';
import { hmrc } from './paths/hmrc';
import { inbound } from './paths/inbound';
import { invoice } from './paths/invoice';
import { photo } from './paths/photo';
import { quickbooks } from './paths/quickbooks';
import { receiptScan } from './paths/receipt-scan';
import { actionOf, FARMLESS, sync } from './paths/sync';
import { tovo } from './paths/tovo';
import { transcribe } from './paths/transcribe';
import { xero } from './paths/xero';
import { yearend } from './paths/yearend';

/**
 * The mapped type makes a new `Path` without a handler a type error. Handlers take different
 * bodies, hence `never` here and the cast at the call.
 */
const PATHS: { [P in Path]: (host: Host, body: never, from: Asker) => object } = {
  '/api/sync': sync,
  '/api/photo': photo,
  '/api/inbound': inbound,
  '/api/transcribe': transcribe,
  '/api/receipt-scan': receiptScan,
  '/api/invoice': invoice,
  '/api/gov': gov,
  '/api/herd-import': herdImport,
  '/api/hmrc': hmrc,
  '/api/xero': xero,
  '/api/quickbooks': quickbooks,
  '/api/desk': desk,
  '/api/yearend': yearend,
  '/api/tovo': tovo,
};

type Body = Record<string, unknown>;
export type Answered = { status: number; reply: object };

/** Answers one request: all of it is kept, or nothing. */
export function answer(host: Host, path: string, key: string | undefined, body: Body, page?: Page): Answered {
  host.db.exec('BEGIN IMMEDIATE'); // once another host has written, who has read before may not write any more
  try {
    // `hasOwn` keeps inherited names such as 'constructor' from passing as paths.
    if (!Object.hasOwn(PATHS, path)) throw new Refused(404, { error: 'Nothing is answered there' });
    const reply = answerAt(host, path as Path, key, body, page);
    host.db.exec('COMMIT');
    return { status: 200, reply };
  } catch (error) {
    // This undoes the morning's work too, if this request did it.
    host.db.exec('ROLLBACK');
    if (error instanceof Refused) return { status: error.status, reply: error.reply };
    throw error;
  }
}

function answerAt(host: Host, path: Path, key: string | undefined, body: Body, page?: Page): object {
  // Sync requests go by their action, so an answer can be laid for one action alone.
  const name = path === '/api/sync' ? actionOf(body) : path;
  const from = { ...whoAsks(host, name, key, body), page };
  doMorning(host, from.farm); // before this request can change what the night left
  const usual = () => PATHS[path](host, body as never, from);
  const laid = host.answers[name] as Laid | undefined;
  if (laid instanceof Refused) throw laid;
  // A laid function may call `usual` for the real work, or leave it out. A laid object replaces
  // it.
  return typeof laid === 'function' ? laid(body, usual) : (laid ?? usual());
}

function whoAsks(host: Host, name: string, key: string | undefined, body: Body): Asker {
  const isFarmless = FARMLESS.has(name);
  // A name without a slash is a sync action, which needs a member unless it is farmless. Other
  // paths do so when the body has a join code.
  if (!isFarmless && (body.joinCode !== undefined || !name.startsWith('/')))
    return memberOf(host, key, body, name === 'join');
  const phone = isFarmless ? phoneOf(host, key) : known(phoneOf(host, key));
  return { phone, farm: lastFarmOf(host, phone) };
}
