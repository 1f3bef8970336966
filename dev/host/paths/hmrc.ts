import { refuse } from '../hmrc/actions';
import { incomeTax } from '../hmrc/incomeTax';
import { signIn } from '../hmrc/signIn';
import { vat } from '../hmrc/vat';
import type { Answer } from '../host';
import { notPlayed } from '../play';

const ACTIONS = { ...signIn, ...vat, ...incomeTax };

/** HMRC's test service, each action in its own words: the books that it works from are those that the farm's phones sent. */
export const hmrc: Answer = (host, body, from) => {
  const { action } = body as { action?: unknown };
  if (typeof action !== 'string' || !Object.hasOwn(ACTIONS, action)) return notPlayed(`"${String(action)}" at HMRC`);
  if (!from.farm)
    throw refuse(
      'no_farm',
      "Turn on cloud backup first (More → Your data). Your tax is worked out from what's kept there.",
      401,
    );
  return (ACTIONS[action as keyof typeof ACTIONS] as Answer)(host, body, from);
};
