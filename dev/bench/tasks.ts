import type { CDPSession } from 'playwright-core';

type TraceEvent = { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } };

/**
 * What a page and its workers do meanwhile, task by task: how long each had the processor, in ms. Others may keep that
 * busy, so the time that passed would say little.
 */
export async function tasksOf(phone: CDPSession, work: () => Promise<unknown>) {
  const events: TraceEvent[] = [];
  const collect = ({ value }: { value: object[] }) => void events.push(...(value as TraceEvent[]));
  phone.on('Tracing.dataCollected', collect);
  await phone.send('Tracing.start', { traceConfig: { includedCategories: ['toplevel'] } });
  await work();
  const complete = new Promise((done) => phone.once('Tracing.tracingComplete', done));
  await phone.send('Tracing.end');
  await complete;
  phone.off('Tracing.dataCollected', collect);

  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const tasksIn = (thread: string) => {
    const threads = new Set(events.filter(({ args }) => args.name === thread).map(threadOf));
    const tasks = events.filter((event) => event.name.endsWith('RunTask') && threads.has(threadOf(event)));
    return tasks.map(({ tdur = 0 }) => tdur / 1000);
  };
  const page = tasksIn('CrRendererMain');
  if (!page.some(Boolean)) throw new Error('The browser told of no task.');
  return { page, workers: tasksIn('DedicatedWorker thread') };
}

export const longestTask = async (phone: CDPSession, work: () => Promise<unknown>) =>
  Math.max(...(await tasksOf(phone, work)).page);
