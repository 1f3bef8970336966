import { html } from '@/lib/base/html';
import { isNumber } from '@/lib/base/json';
import { tidyPhone } from '@/lib/base/phone';
import type { SharedJob } from '@/lib/land/jobs/jobLink';
import { areaText } from '@/lib/store/land/areaUnit';
import { mapLink } from '@/lib/store/land/jobMessage';
import { REPLY_LABEL, type JobReplyStatus } from '@/lib/store/land/jobReplies';
import { isPoint } from '@/lib/store/land/outlines';
import { newKey } from './host';
import { page } from './publicPage';

/** The contractor's page: it works on any phone, without the app and without scripts. */

type Page = { token: string; job: string; picture: Uint8Array | null };
export type Answered = { status: string; note: string | null; at: string };

/** A job as a phone sent it, of which any part may be missing or something else. */
type Given = { [Member in keyof SharedJob]?: unknown };

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const texts = (value: unknown) => (Array.isArray(value) ? value.map(text).filter(Boolean) : []);
const objects = (value: unknown) =>
  (Array.isArray(value) ? value : [value]).filter((one) => typeof one === 'object' && one) as Record<string, unknown>[];

export function jobPage({ token, job: given, picture }: Page, isOvertaken: boolean, last?: Answered) {
  const job = JSON.parse(given) as Given;
  const [ref, rate] = [text(job.ref), text(job.rate)];
  const rules = texts(job.warnings);
  return page(
    `Job from ${text(job.farm)}`,
    html`${isOvertaken && html`<p class="rules">${OVERTAKEN}</p>`}
      ${last && html`<p class="answered" role="status">${answered(last)}</p>`}
      <h1>${text(job.task)}</h1>
      ${ref && html`<p class="ref">${ref}</p>`} ${part('', text(job.what))} ${part('When', text(job.when))}
      ${picture && html`<img src="/j/${token}/map" alt="Map of the job" />`} ${objects(job.fields ?? []).map(field)}
      ${
        rules.length > 0 &&
        html`<section class="rules">
          <h2>The rules</h2>
          ${rules.map((rule) => html`<p>${rule}</p>`)}
        </section>`
      }
      ${part('Price', rate && ref ? `${rate} – please put ref ${ref} on the invoice` : rate)}
      ${part('Notes', text(job.notes))} ${contact(job, 'On the day')}
      <form method="post" action="/j/${token}">
        <h2>Your answer</h2>
        <input type="hidden" name="sign" value="${newKey()}" />
        <label>A note, if you like <textarea name="note" rows="2" maxlength="1000"></textarea></label>
        ${Object.entries(REPLY_LABEL).map(
          ([status, label]) => html`<button name="status" value="${status}">${label}</button>`,
        )}
      </form>`,
  );
}

const OVERTAKEN =
  'The farm has sent you this job again since, in a message without a link. Go by that message: it may be about another field or day.';

/** It has gone to somebody else since, who alone is to see more of it. */
export function closedPage(given: string) {
  const job = JSON.parse(given) as Given;
  return page(
    `Job from ${text(job.farm)}`,
    html`<h1>This job has gone to someone else</h1>
      <p>Answers here don’t reach the farm any more. If you think that’s wrong, ring them.</p>
      ${contact(job, 'The farm')}`,
  );
}

export const noPage = () =>
  page(
    'No such job',
    html`<h1>There’s no job here</h1>
      <p>Check the link in the farm’s message, or ring them.</p>`,
  );

function field({ name, areaHa, gate, hazards }: Record<string, unknown>) {
  const place = isPoint(gate) && mapLink(gate[1], gate[0]);
  return html`<section>
    <h2>${text(name)}</h2>
    ${isNumber(areaHa) && html`<p>${areaText(areaHa)}</p>`}
    ${place ? html`<p><a href="${place}">Way to the gate</a></p>` : html`<p>Gate not marked: ask where it is.</p>`}
    ${texts(hazards).map((hazard) => html`<p class="hazard">⚠ ${hazard}</p>`)}
  </section>`;
}

function contact({ contact: given }: Given, title: string) {
  const [{ name, phone } = {}] = objects(given);
  const number = text(phone);
  if (!number) return null;
  return html`<section>
    <h2>${title}</h2>
    <p>${text(name)} <a href="tel:${tidyPhone(number)}">${number}</a></p>
  </section>`;
}

const part = (title: string, words: string) =>
  words &&
  html`<section>
    ${title && html`<h2>${title}</h2>`}
    <p>${words}</p>
  </section>`;

const CLOCK = { weekday: 'short', day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' } as const;

function answered({ status, note, at }: Answered) {
  const when = new Date(at).toLocaleString('en-GB', { ...CLOCK, timeZone: 'Europe/London' });
  return `The farm has your answer: ${REPLY_LABEL[status as JobReplyStatus]} · ${[when, note].filter(Boolean).join(' · ')}`;
}
