import { addDays, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { productKey } from '@/lib/store/health/medicines';
import { redosesDue, type DosesAgain } from '@/lib/store/health/redoses';
import { isFlockDose } from '@/lib/store/health/treatments';
import {
  clearFrom,
  headIn,
  lastOfEach,
  mayBeOutlasted,
  milkWithdrawals,
  withdrawalsFrom,
} from '@/lib/store/health/withdrawals';
import { AGE_WARNING_DAYS, bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import { herdCheckStatus, reportsDue } from '@/lib/store/herd/reports';
import { at9am, byDay, nineIn, remind, type Circumstances, type ReminderItem, type Address } from './reminderTimes';

/** How many days ahead the ages are looked at: their reminders come well before their day. */
export const AHEAD = 120;

/** An animal with its breed, where that is known. */
export const withBreed = ({ tag, breed }: { tag: string; breed: string | null }) => (breed ? `${tag} (${breed})` : tag);

export const animalScreen = (animalId: string): Address => `/animal/${animalId}`;

export async function reports({ now, pack }: Circumstances): Promise<ReminderItem[]> {
  const register = pack.livestock.cattleRegister;
  const byPhone = register === 'BCMS' ? ' 0345 011 1212 takes 50 in one call.' : '';
  const owed = await reportsDue();
  const data = { screen: '/to-file' } as const;
  return [
    ...byDay(owed, 1, now).map(({ when, first: { animalTag, dueDate }, items }): ReminderItem => ({
      when,
      title: `Tell ${register} tomorrow`,
      body:
        items.length === 1
          ? `${animalTag} — the deadline to report this is ${dueDate}.`
          : `${items.length} movements or deaths must reach ${register} by ${dueDate}.`,
      category: 'deadline',
      data,
      about: { list: 'reports', ids: items.map(({ id }) => id) },
    })),
    ...byDay(owed, 0, now).map(({ when, first, items }): ReminderItem => ({
      when,
      title: `${register} deadline today`,
      body:
        items.length === 1
          ? `${first.animalTag} must be reported to ${register} today.`
          : `${items.length} to report to ${register} today.${byPhone}`,
      category: 'today',
      data,
      about: { list: 'reports', ids: items.map(({ id }) => id) },
    })),
  ];
}

export async function passports({ now, pack }: Circumstances): Promise<ReminderItem[]> {
  const { cattleRegister, passportDays } = pack.livestock;
  const kinds = pack.features.passports
    ? [
        {
          days: 5,
          title: 'Passport deadline',
          body: (due: string, s = '') => `the ${passportDays}-day window closes ${due}. Get the application${s} away.`,
        },
        {
          days: 1,
          title: 'Passport due tomorrow',
          body: (due: string) => `last day is ${due}. Miss it and it's DNA testing.`,
        },
      ]
    : [
        {
          days: 5,
          title: 'Birth to register',
          body: (due: string, s = '') => `register the birth${s} with ${cattleRegister} by ${due}.`,
        },
        {
          days: 1,
          title: 'Birth registration due tomorrow',
          body: (due: string, s = '') => `last day to register the birth${s} with ${cattleRegister} is ${due}.`,
        },
      ];
  return (await passportDeadlines()).flatMap(({ tag, animalId, dueDate }) =>
    kinds.flatMap(({ days, title, body }) =>
      remind(at9am(dueDate, days, now), {
        title,
        body: `${tag} — ${body(dueDate)}`,
        category: 'deadline',
        data: { screen: animalScreen(animalId) },
        about: { list: 'passports', ids: [animalId] },
        many: (count) => ({
          body: `${count} calves — ${body(dueDate, 's')}`,
          screen: '/livestock?focus=passports',
        }),
      }),
    ),
  );
}

export async function bulls({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await bullDeadlines(AHEAD)).flatMap((bull) => {
    const { tag, animalId, dueDate } = bull;
    const about = { list: 'bulls', ids: [animalId] };
    const notice = { category: 'deadline', data: { screen: animalScreen(animalId) }, about } as const;
    return [
      ...remind(at9am(dueDate, AGE_WARNING_DAYS - 1, now), {
        ...notice,
        title: 'Bull hits 16 months',
        body: `${withBreed(bull)} is 16 months on ${dueDate} — he needs to be away by then for young bull.`,
      }),
      ...remind(at9am(dueDate, 3, now), {
        ...notice,
        title: 'Bull — last few days',
        body: `${tag} is 16 months on ${dueDate}. Out of spec after that.`,
      }),
    ];
  });
}

export async function thirtyMonths({ now }: Circumstances): Promise<ReminderItem[]> {
  return byDay(await thirtyMonthDeadlines(AHEAD), AGE_WARNING_DAYS - 1, now).map(({ when, first, items }) => {
    const [who, screen]: [string, Address] =
      items.length === 1
        ? [`${withBreed(first)} hits`, animalScreen(first.animalId)]
        : [`${items.length} cattle hit`, '/livestock?focus=thirty'];
    return {
      when,
      title: '30 months coming up',
      body: `${who} 30 months on ${first.dueDate}. Book the abattoir before the spec penalty.`,
      category: 'deadline',
      data: { screen },
      about: { list: 'thirty', ids: items.map(({ animalId }) => animalId) },
    };
  });
}

/**
 * One for all animals that a product lets go on a morning, but one of its own for each whose milk is still withheld. Seen
 * from yesterday, those of today are still ahead, as they are until nine.
 */
export async function withdrawals({ now }: Circumstances): Promise<ReminderItem[]> {
  const [running, milk] = await Promise.all([withdrawalsFrom(addDays(todayIso(), -1)), milkWithdrawals()]);
  const milkEnds = new Map(milk.map(({ animalId, milkEnd }) => [animalId, milkEnd]));
  const clearing = lastOfEach(running).map((one) => {
    const clearOn = clearFrom(one.withdrawalEnd);
    const milkEnd = milkEnds.get(one.animalId);
    return { ...one, clearOn, milkUntil: milkEnd && milkEnd > clearOn ? milkEnd : null };
  });
  const together = groupBy(clearing, (one) =>
    one.milkUntil ? one : [one.clearOn, one.lastEnd, one.species, productKey(one.product)].join('\n'),
  );
  return [...together.values()].flatMap((animals) => {
    const first = animals[0]!;
    const { animalId, animalTag, product, lastEnd, clearOn, milkUntil } = first;
    const heads = headIn(animals); // 40 ewes are one dose
    const who = animals.length === 1 ? animalTag : `${heads} animals`;
    const areClear = `${who} (${product}) ${heads === 1 ? 'is' : 'are'} clear`;
    const mayBeHeld = mayBeOutlasted(first);
    return remind(at9am(clearOn, 0, now), {
      title: 'Withdrawal clears',
      body: mayBeHeld
        ? `${product} is over for ${who}, but another withdrawal may run until ${lastEnd}.`
        : milkUntil
          ? `${areClear} for slaughter from ${clearOn}; milk out of the tank until ${milkUntil}.`
          : `${areClear} from ${clearOn}.`,
      category: 'open',
      data: {
        screen:
          mayBeHeld || animals.some(isFlockDose)
            ? '/herd?type=sheep&view=health&list=withdrawal'
            : animals.length === 1
              ? animalScreen(animalId)
              : '/livestock?focus=cleared',
      },
    });
  });
}

/** Names the doses that a reminder is about. */
export const redoseKey = ({ product, redoseOn, stock }: DosesAgain) => `${redoseOn} ${stock} ${product}`;

/** The form for them, in which those are picked that had the last ones. */
export const redoseForm = ({ product, redoseOn, stock }: DosesAgain): Address =>
  `/new/treatment?product=${encodeURIComponent(product)}&again=${redoseOn}&stock=${encodeURIComponent(stock)}`;

export async function redoses({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await redosesDue(AHEAD)).flatMap(({ who, ...doses }) => {
    const { product, redoseOn } = doses;
    return remind(at9am(redoseOn, 3, now), {
      title: 'Due again soon',
      body: `${who} — ${product} wears off ${redoseOn}. Time to do them again.`,
      category: 'deadline',
      data: { screen: redoseForm(doses) },
      about: { list: 'redoses', ids: [redoseKey(doses)] },
    });
  });
}

/** Comes at the next nine o'clock: "tomorrow" never would for a farmer who opens the app each day before nine. */
export async function herdCheck({ now, pack }: Circumstances): Promise<ReminderItem[]> {
  const { due, daysSince } = await herdCheckStatus();
  if (!due) return [];
  const register = pack.livestock.cattleRegister;
  const from = register === 'BCMS' ? 'CTS Online' : register;
  const today = nineIn(0, now);
  return remind(today > now ? today : nineIn(1, now), {
    title: `Check against ${register}`,
    body: `It's been ${daysSince} days. Download a fresh herd file from ${from} and Tavrel will tell you if anything's out of step.`,
    category: 'deadline',
    data: { screen: '/import-herd?bcms=1' },
    about: { list: 'herdCheck', ids: ['due'] },
  });
}
