import { useCallback, useEffect, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { readDecimal } from '@/lib/staff/figures';
import { hoursLine } from '@/lib/staff/myHours';
import { isSameBooking, keptBooking, putDown, type Booking, type Look } from '@/lib/staff/putDown';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';

/** No day stands for today, also on a screen that stays open overnight. */
const EMPTY = { workedOn: null as string | null, hours: '', note: '' };

const read = ({ workedOn, hours, note }: typeof EMPTY): Booking => ({
  workedOn: workedOn ?? todayHere(),
  hours: readDecimal(hours) ?? 0,
  note,
});

const named = ({ workedOn, hours }: Booking) => hoursLine(workedOn, hours, todayHere());
const WENT_THROUGH = 'went through the first time. Nothing more was put down now.';

/** The hours being put down. It begins with those that didn't get to the farm before the app was closed. */
export function useHoursForm() {
  const form = useAnswers(EMPTY);
  const [saving, setSaving] = useState(false);
  const { answers, answer } = form;

  useEffect(() => {
    keptBooking()
      .then((kept) => {
        if (!kept) return;
        const { workedOn, hours, note } = kept;
        answer((was) => (was.hours || was.note ? {} : { workedOn, hours: String(hours), note }));
      })
      .catch(() => {}); // they are looked for again before any are sent
  }, [answer]);

  /** Empties the form of hours that are with the farm. */
  const clear = useCallback(
    (booking: Booking) => answer((was) => (isSameBooking(booking, read(was)) ? EMPTY : {})),
    [answer],
  );

  /** Books them; `look` shows in the list what it finds. */
  const save = async (look: Look) => {
    const booking = read(answers);
    if (!(booking.hours > 0)) return tell('How many hours?', 'Put the hours in — 9, or 7.5 for seven and a half.');
    if (booking.hours > 24) return tell('That many?', "There aren't that many hours in a day.");
    setSaving(true);
    answer({ workedOn: booking.workedOn });
    const saved = await trySave(() => putDown(booking, look));
    if (saved) {
      const earlier = saved.result;
      clear(earlier ?? booking);
      if (earlier) await tell('Already down', `${named(earlier)} ${WENT_THROUGH}`);
    }
    setSaving(false);
  };
  return { ...form, saving, clear, save };
}

export type HoursForm = ReturnType<typeof useHoursForm>;
