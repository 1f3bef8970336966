import { isDay } from '@/lib/base/days';
import { NO_FARM, type YearEndActions, type YearEndRecord } from '@/lib/books/yearEnd/yearEndPack';
import { farmOf } from '../asker';
import { businessOf, refuse, type Acts } from '../hmrc/actions';
import type { Answer, Host } from '../host';
import { notPlayed } from '../play';
import { keep, keptOf } from '../yearEndPack/answers';
import { packOf } from '../yearEndPack/pack';
import { packPage } from '../yearEndPack/page';
import { tovosNotes } from '../yearEndPack/tovosNotes';

const ACTIONS: Acts<YearEndActions> = {
  get: (host, year, { farm }) => recordOf(host, farm, year),

  save: (host, { answers, ...year }, { farm }) => {
    for (const percent of Object.values(answers.privateUse))
      if (percent < 0 || percent > 100) throw refuse('bad_percent', 'What was private is between 0 and 100%.');
    keep(host, farm, year, 'answers', answers);
    return recordOf(host, farm, year);
  },

  notes: (host, year, { farm }) => {
    const notes = tovosNotes(packOf(host, farm, year));
    keep(host, farm, year, 'notes', notes);
    return { notes };
  },

  html: (host, year, { farm }) => {
    const name = businessOf(host, farm).tradingName || farmOf(host, farm).name;
    return { html: packPage(packOf(host, farm, year), name, keptOf(host, farm, year).notes) };
  },
};

function recordOf(host: Host, farm: string, year: Parameters<typeof packOf>[2]): YearEndRecord {
  const pack = packOf(host, farm, year);
  return { ...keptOf(host, farm, year), pack, hasPrevious: pack.stock.hasPrevious };
}

/** A year's accounts, from the records that the farm's phones sent and what the farmer says of its last day. */
export const yearend: Answer = (host, body, from) => {
  const { action, ...year } = body as { action?: unknown; from?: unknown; to?: unknown };
  if (typeof action !== 'string' || !Object.hasOwn(ACTIONS, action))
    return notPlayed(`"${String(action)}" in the year-end pack`);
  if (!from.farm) throw refuse('no_farm', NO_FARM, 401);
  if (!isDay(year.from) || !isDay(year.to) || year.from > year.to) throw refuse('no_year', "That isn't a year.");
  return (ACTIONS[action as keyof typeof ACTIONS] as Answer)(host, year, from);
};
