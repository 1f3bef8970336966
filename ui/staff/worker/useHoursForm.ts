import { useCallback, useEffect, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { choose, tell } from '@/lib/device/dialogs';
import { readDecimal } from '@/lib/staff/figures';
import { hoursLine } from '@/lib/staff/myHours';
import { isSameBooking, keptBooking, notDown, putDown, type Booking, type Kept, type Look } from '@/lib/staff/putDown';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';

/** No day stands for today, also on a screen that stays open overnight; what was typed keeps the day on which it was. */
const EMPTY = { workedOn: null as string | null, typedOn: null as string | null, hours: '', note: '' };

const read = ({ workedOn, typedOn, hours, note }: typeof EMPTY): Booking => ({
  workedOn: workedOn ?? typedOn ?? todayHere(),
  hours: readDecimal(hours) ?? 0,
  note,
});

const named = ({ workedOn, hours }: Booking) => hoursLine(workedOn, hours, todayHere());
const WENT_THROUGH = 'went through the first time. Nothing more was put down now.';

/** The hours being put down. It begins with those that didn't get to the farm before the app was closed. */
export function useHoursForm() {
  const { answers, answer } = useAnswers(EMPTY);
  const [saving, setSaving] = useState(false);
  const [unsent, setUnsent] = useState<Kept | null>(null);

  useEffect(() => {
    keptBooking()
      .then((kept) => {
        setUnsent(kept);
        if (!kept) return;
        const { workedOn, hours, note } = kept;
        answer((was) => (was.hours || was.note ? {} : { workedOn, hours: String(hours), note }));
      })
      .catch(() => {}); // they are looked for again before any are sent
  }, [answer]);

  // Typed over hours that are on their way, the next ones would go down for the day of those.
  const typed = (name: 'hours' | 'note') => ({
    value: answers[name],
    editable: !saving,
    onChangeText: (text: string) =>
      answer((was) => {
        const now: typeof EMPTY = { ...was, [name]: text };
        return { ...now, typedOn: now.hours || now.note ? (was.typedOn ?? todayHere()) : null };
      }),
  });

  /** Empties the form of hours that are with the farm. */
  const clear = useCallback(
    (booking: Booking) => {
      setUnsent(null);
      answer((was) => (isSameBooking(booking, read(was)) ? EMPTY : {}));
    },
    [answer],
  );

  /** Null where that failed. */
  const book = async (booking: Booking, look: Look) => {
    const saved = await trySave(() => putDown(booking, look));
    if (saved) clear(saved.result ?? booking);
    return saved;
  };

  /** Books them; `look` shows in the list what it finds. */
  const save = async (look: Look) => {
    const booking = read(answers);
    if (!(booking.hours > 0)) return tell('How many hours?', 'Put the hours in — 9, or 7.5 for seven and a half.');
    if (booking.hours > 24) return tell('That many?', "There aren't that many hours in a day.");
    answer({ workedOn: booking.workedOn });
    const others = await othersKept(booking);
    const choice = others ? await askAbout(others, booking) : REPLACE;
    if (choice === 'Leave it') return;
    setSaving(true);
    if (choice === REPLACE || (await book(others!, look))) {
      const earlier = (await book(booking, look))?.result;
      if (earlier) await tell('Already down', `${named(earlier)} ${WENT_THROUGH}`);
    }
    setUnsent(await keptBooking().catch(() => unsent));
    setSaving(false);
  };
  /** `unsent` are the hours put down last, while they aren't known to be with the farm. */
  return { answers, answer, typed, saving, unsent, clear, save };
}

/** Hours that aren't with the farm yet and would make way for these. Those of a day that is still to come were a slip. */
async function othersKept(booking: Booking) {
  const kept = await keptBooking().catch(() => null); // the save itself tells what is wrong
  return kept && !isSameBooking(kept, booking) && kept.workedOn <= todayHere() ? kept : null;
}

const FIRST = 'Put them down first';
const REPLACE = 'Replace them';

const askAbout = (others: Kept, booking: Booking) =>
  choose(
    'Replace your last hours?',
    `${notDown(others, todayHere())} Without bars this phone keeps only one lot, so ${named(booking)} would take their place.`,
    [{ label: 'Leave it', style: 'cancel' }, FIRST, { label: REPLACE, style: 'destructive' }],
  );

export type HoursForm = ReturnType<typeof useHoursForm>;
