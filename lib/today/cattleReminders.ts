import { groupBy } from '@/lib/base/groupBy';
import { activeWithdrawals, redosesDue } from '@/lib/store/health/withdrawals';
import { AGE_WARNING_DAYS, bullDeadlines, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import { herdCheckStatus, reportsDue } from '@/lib/store/herd/reports';
import { at9am, byDay, nineIn, remind, type Circumstances, type ReminderItem } from './reminderTimes';

/** How many days ahead the ages are looked at: their reminders come well before their day. */
const AHEAD = 120;

/** An animal with its breed, where that is known. */
export const withBreed = ({ tag, breed }: { tag: string; breed: string | null }) => (breed ? `${tag} (${breed})` : tag);

export const animalScreen = (animalId: string) => `/animal/${animalId}`;

export async function reports({ now, pack }: Circumstances): Promise<ReminderItem[]> {
  const register = pack.livestock.cattleRegister;
  const byPhone = register === 'BCMS' ? ' 0345 011 1212 takes 50 in one call.' : '';
  const owed = await reportsDue();
  const data = { screen: '/to-file' };
  return [
    ...byDay(owed, 1, now).map(({ when, first: { animalTag, dueDate }, items }) => ({
      when,
      title: `Tell ${register} tomorrow`,
      body:
        items.length === 1
          ? `${animalTag} — the deadline to report this is ${dueDate}.`
          : `${items.length} movements or deaths must reach ${register} by ${dueDate}.`,
      category: 'deadline',
      data,
    })),
    ...byDay(owed, 0, now).map(({ when, first, items }) => ({
      when,
      title: `${register} deadline today`,
      body:
        items.length === 1
          ? `${first.animalTag} must be reported to ${register} today.`
          : `${items.length} to report to ${register} today.${byPhone}`,
      category: 'today',
      data,
    })),
  ];
}

export async function passports({ now, pack }: Circumstances): Promise<ReminderItem[]> {
  const { cattleRegister, passportDays } = pack.livestock;
  const words = pack.features.passports
    ? {
        soon: 'Passport deadline',
        last: 'Passport due tomorrow',
        soonBody: (due: string) => `the ${passportDays}-day window closes ${due}. Get the application away.`,
        lastBody: (due: string) => `last day is ${due}. Miss it and it's DNA testing.`,
      }
    : {
        soon: 'Birth to register',
        last: 'Birth registration due tomorrow',
        soonBody: (due: string) => `register the birth with ${cattleRegister} by ${due}.`,
        lastBody: (due: string) => `last day to register the birth with ${cattleRegister} is ${due}.`,
      };
  return (await passportDeadlines()).flatMap(({ tag, animalId, dueDate }) => {
    const notice = { category: 'deadline', data: { screen: animalScreen(animalId) } };
    return [
      ...remind(at9am(dueDate, 5, now), { ...notice, title: words.soon, body: `${tag} — ${words.soonBody(dueDate)}` }),
      ...remind(at9am(dueDate, 1, now), { ...notice, title: words.last, body: `${tag} — ${words.lastBody(dueDate)}` }),
    ];
  });
}

export async function bulls({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await bullDeadlines(AHEAD)).flatMap((bull) => {
    const { tag, animalId, dueDate } = bull;
    const notice = { category: 'deadline', data: { screen: animalScreen(animalId) } };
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
    const [who, screen] =
      items.length === 1
        ? [`${withBreed(first)} hits`, animalScreen(first.animalId)]
        : [`${items.length} cattle hit`, '/livestock?focus=thirty'];
    return {
      when,
      title: '30 months coming up',
      body: `${who} 30 months on ${first.dueDate}. Book the abattoir before the spec penalty.`,
      category: 'deadline',
      data: { screen },
    };
  });
}

/** An animal is clear only once the last of its withdrawals has ended. */
export async function withdrawals({ now }: Circumstances): Promise<ReminderItem[]> {
  const running = groupBy(await activeWithdrawals(), ({ animalId }) => animalId);
  return [...running.values()].flatMap((ofOne) =>
    ofOne.slice(-1).flatMap(({ animalId, animalTag, headCount, product, withdrawalEnd }) =>
      remind(at9am(withdrawalEnd, 0, now), {
        title: 'Withdrawal clears',
        body: `${animalTag} (${product}) is clear from ${withdrawalEnd}.`,
        category: 'open',
        data: { screen: headCount == null ? animalScreen(animalId) : '/herd' },
      }),
    ),
  );
}

export async function redoses({ now }: Circumstances): Promise<ReminderItem[]> {
  return (await redosesDue(AHEAD)).flatMap(({ who, product, redoseOn }) =>
    remind(at9am(redoseOn, 3, now), {
      title: 'Due again soon',
      body: `${who} — ${product} wears off ${redoseOn}. Time to do them again.`,
      category: 'deadline',
      data: { screen: '/new/treatment' },
    }),
  );
}

/** Comes at the next nine o'clock: "tomorrow" never would for a farmer who opens the app each day before nine. */
export async function herdCheck({ now }: Circumstances): Promise<ReminderItem[]> {
  const { due, daysSince } = await herdCheckStatus();
  if (!due) return [];
  const today = nineIn(0, now);
  return remind(today > now ? today : nineIn(1, now), {
    title: 'Check against BCMS',
    body: `It's been ${daysSince} days. Download a fresh herd file from CTS Online and Tavrel will tell you if anything's out of step.`,
    category: 'deadline',
    data: { screen: '/import-herd?bcms=1' },
  });
}
