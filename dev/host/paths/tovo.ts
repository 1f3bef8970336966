import { setTimeout as wait } from 'node:timers/promises';
import type { ChatDraft } from '@/lib/assistant/drafts/draft';
import type { AskTovo, TovoQuestion, TovoReply } from '@/lib/assistant/question';
import { fmtCount } from '@/lib/base/format';
import { isObject } from '@/lib/base/json';
import { Refused } from '@/lib/link/failures';
import type { Answer } from '../host';
import type { Fault } from '../server';
import { draftBirth, draftInvoice, draftTreatment } from '../tovoDrafts';

/**
 * The assistant. He has no mind of his own here: he counts what came with the question, and does what these words in it ask
 * for:
 * - "draft a birth", "draft a treatment", "draft an invoice": out of the farm's own records, so that it can be confirmed
 * - "remember that the beck floods", "our goal is more grass": writes it into his notebook
 * - "talk nonsense": sends what no assistant should
 * - "answer after 20 seconds", "never answer"
 */
export const tovo: Answer<AskTovo> = (_, asked) => {
  const { question, farm, history, images } = asked;
  if (typeof question !== 'string' || !isObject(farm) || !Array.isArray(history) || !Array.isArray(images))
    throw new Refused(400, { error: 'A question comes with the farm, what was said before, and photos' });
  for (const [words, answer] of ANSWERS) {
    const found = words.exec(question);
    if (found) return answer(asked, found[1] ?? '');
  }
  return { answer: `Made-up answer: I have no mind of my own here, but I can count. ${whatCame(asked)}` };
};

/** What befalls a question that asks for it. */
export function faultAsked({ question }: Record<string, unknown>): Fault | undefined {
  if (/\bnever answer\b/i.test(String(question))) return 'never';
  const seconds = /\banswer after (\d{1,3}) seconds?\b/i.exec(String(question))?.[1];
  return seconds ? { until: wait(1000 * Number(seconds), undefined, { ref: false }) } : undefined;
}

const ANSWERS: [words: RegExp, answer: (asked: TovoQuestion, rest: string) => TovoReply][] = [
  [/\bdraft a birth\b/i, ({ farm }) => drafted(draftBirth(farm))],
  [/\bdraft a treatment\b/i, ({ farm }) => drafted(draftTreatment(farm))],
  [/\bdraft an invoice\b/i, ({ farm }) => drafted(draftInvoice(farm))],
  [/\bgoal(?: is|:)\s+(.+)/is, (_, text) => noted('goal', text)],
  [/\bremember(?: that)?\s+(.+)/is, (_, text) => noted('fact', text)],
  [/\btalk nonsense\b/i, () => NONSENSE as object],
];

const drafted = (draft?: ChatDraft): TovoReply =>
  draft
    ? { answer: `Here is a made-up ${draft.kind}.`, draft }
    : { answer: 'Your records hold no animal that could have had that, so I drafted nothing.' };

const noted = (kind: string, text: string): TovoReply => ({
  answer: 'Written down. I have no mind of my own here, but a notebook.',
  notes: [{ kind, text }],
});

const NONSENSE = {
  answer: 'Made-up nonsense: the bull calved on the 31st of February.',
  draft: { kind: 'miracle', animalTags: 'the bull', product: { name: 7 }, date: '2026-02-31', withdrawalDays: 'soon' },
  notes: [null, 'moo', { kind: 'rumour', text: ['moo'] }, { kind: 'goal', text: '' }],
};

function whatCame({ farm, images, history }: TovoQuestion) {
  const counts: [count: number, noun: string][] = [
    [images.length, 'photo'],
    [farm.animals.length, 'animal'],
    [farm.treatments.length, 'treatment'],
    [farm.land?.fields.length ?? 0, 'field'],
    [farm.bills.length, 'bill'],
    [farm.receipts.length, 'receipt'],
    [farm.notebook?.notes.length ?? 0, 'note'],
    [history.length, 'earlier message'],
  ];
  const came = counts.filter(([count]) => count > 0).map(([count, noun]) => fmtCount(count, noun));
  return `With your question came ${new Intl.ListFormat('en-GB').format(came) || 'no records'}.`;
}
