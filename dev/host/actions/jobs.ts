import type { SharedJob } from '@/lib/land/jobs/jobLink';
import { newKey, type Actions } from '../host';
import { pageFor, storedRevision } from '../jobPages';

export const jobs: Actions<'jobShare'> = {
  jobShare: (host, { jobId, contractorName, image, job }, { farm, page }) => {
    const contractor = String(contractorName ?? '').trim();
    const token = pageFor(host, farm, jobId, contractor)?.token ?? newKey();
    const picture = pictureIn(image);
    // A row written anew is the last one, by which the latest contractor is known.
    host.db
      .prepare('INSERT OR REPLACE INTO job_pages VALUES (?, ?, ?, ?, ?, ?, ?, ?)')
      .run(
        token,
        farm,
        jobId,
        contractor,
        storedRevision(host, farm, jobId),
        JSON.stringify(job satisfies SharedJob),
        picture?.type ?? null,
        picture?.content ?? null,
      );
    return { url: `${page?.host ?? ''}/j/${token}` };
  },
};

/** Only a picture that is what it says it is goes on to the contractor's browser. */
function pictureIn(image: unknown) {
  const [, type, data] = /^data:(image\/(?:png|jpeg));base64,(.+)$/s.exec(typeof image === 'string' ? image : '') ?? [];
  if (!type || !data) return null;
  const content = Buffer.from(data, 'base64');
  const start = type === 'image/png' ? '89504e470d0a1a0a' : 'ffd8ff';
  return content.toString('hex', 0, start.length / 2) === start ? { type, content } : null;
}
