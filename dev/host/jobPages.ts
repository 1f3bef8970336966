import { createHash } from 'node:crypto';
import type { SharedJob } from '@/lib/land/jobs/jobLink';
import type { PullPayload } from '@/lib/link/sync/farmRecords';
import { isSameContractor, type FieldJob } from '@/lib/store/land/fieldJobs';
import { REPLY_LABEL } from '@/lib/store/land/jobReplies';
import { first, type Host } from './host';
import { closedPage, jobPage, noPage, type Answered } from './jobPageHtml';
import { PRIVATE } from './publicPage';

/**
 * The pages on which contractors read their jobs and answer, each behind a token that can't be guessed. A job has one for
 * each contractor, and only the page of the one who has it now takes answers.
 */
type Page = {
  token: string;
  farm: string;
  jobId: string;
  contractor: string;
  /** Of the farm's own record of the job, as it was when the page was made. */
  revision: number;
  job: string;
  type: string | null;
  picture: Uint8Array | null;
};

type Sent = { status: number; headers: Record<string, string>; content: string | Uint8Array };

export function pageFor({ db }: Host, farm: string, jobId: string, contractor: string) {
  const pages = db.prepare('SELECT * FROM job_pages WHERE farm = ? AND jobId = ?').all(farm, jobId) as Page[];
  return pages.find((page) => isSameContractor(page.contractor, contractor));
}

type Stored = { revision: number; row: string };
const storedJob = ({ db }: Host, farm: string, jobId: string) =>
  first<Stored>(db, "SELECT revision, row FROM records WHERE farm = ? AND tbl = 'field_jobs' AND id = ?", farm, jobId);

export const storedRevision = (host: Host, farm: string, jobId: string) => storedJob(host, farm, jobId)?.revision ?? 0;

/** The farm's own record of a page's job, if it has changed since the page was made. */
function recordedSince(host: Host, { farm, jobId, revision }: Page) {
  const stored = storedJob(host, farm, jobId);
  return stored && stored.revision > revision
    ? (JSON.parse(stored.row) as Pick<FieldJob, 'contractorName' | 'sentAt'>)
    : null;
}

/** Who has a job: the last one it was shared with, or whom the farm's records name since, as after a message in words only. */
function holderOf(host: Host, { farm, jobId }: Page) {
  const last = first<Page>(
    host.db,
    'SELECT * FROM job_pages WHERE farm = ? AND jobId = ? ORDER BY rowid DESC LIMIT 1',
    farm,
    jobId,
  )!;
  const record = recordedSince(host, last);
  return record ? record.contractorName : last.contractor;
}

/** When the job went out last, and whether that was in words only, which may say something else than its page. */
function lastSent(host: Host, page: Page) {
  const shared = JSON.parse(page.job) as SharedJob;
  const { sentAt } = recordedSince(host, page) ?? shared;
  return { sentAt, isOvertaken: sentAt !== shared.sentAt };
}

/** All answers to a farm's jobs, as a pull brings them, each with whose page it came through. */
export const repliesTo = ({ db }: Host, farm: string) =>
  db
    .prepare(
      `SELECT id, job_answers.jobId, status, note, at, contractor FROM job_answers JOIN job_pages USING (token)
       WHERE job_answers.farm = ? ORDER BY job_answers.rowid`,
    )
    .all(farm) as PullPayload['jobReplies'];

/** What a browser gets at an address that begins with /j/. `form` is what it posts, and nothing else changes anything. */
export function atJobPage(host: Host, path: string, form?: URLSearchParams): Sent {
  const [, token = '', map] = /^\/j\/([\w-]+)(\/map)?$/.exec(path) ?? [];
  const page = first<Page>(host.db, 'SELECT * FROM job_pages WHERE token = ?', token);
  if (!page) return show(404, noPage());
  if (!isSameContractor(page.contractor, holderOf(host, page))) return show(410, closedPage(page.job));
  const { type, picture } = page;
  if (map && type && picture) return { status: 200, headers: { ...PRIVATE, 'content-type': type }, content: picture };
  if (map) return show(404, noPage());
  if (!form) {
    const { sentAt, isOvertaken } = lastSent(host, page);
    return show(200, jobPage(page, isOvertaken, lastAnswer(host, token, sentAt)));
  }
  keepAnswer(host, page, form);
  return { status: 303, headers: { location: `/j/${token}` }, content: '' }; // so that a reload sends nothing again
}

/** An answer that comes twice, as from a double tap, is one: each page that is opened brings a sign of its own with it. */
function keepAnswer({ db }: Host, { token, farm, jobId }: Page, form: URLSearchParams) {
  const status = form.get('status') ?? '';
  if (!Object.hasOwn(REPLY_LABEL, status)) return;
  const note = (form.get('note') ?? '').replaceAll('\r\n', '\n').trim().slice(0, 1000);
  const id = createHash('sha256')
    .update(JSON.stringify([token, form.get('sign'), status, note]))
    .digest('hex');
  db.prepare('INSERT OR IGNORE INTO job_answers VALUES (?, ?, ?, ?, ?, ?, ?)').run(
    id.slice(0, 32),
    farm,
    token,
    jobId,
    status,
    note || null,
    new Date().toISOString(),
  );
}

/** To a job that was sent again there is none yet. */
const lastAnswer = ({ db }: Host, token: string, sentAt: string | null) =>
  first<Answered>(
    db,
    'SELECT status, note, at FROM job_answers WHERE token = ? AND at >= ? ORDER BY rowid DESC LIMIT 1',
    token,
    sentAt ?? '',
  );

const show = (status: number, content: string): Sent => ({
  status,
  headers: { ...PRIVATE, 'content-type': 'text/html; charset=utf-8' },
  content,
});
