import { useState } from 'react';
import { fmtMoney } from '@/lib/base/format';
import { dayToTickOff, tickOff, type Payable } from '@/lib/money/tickOff';
import { DaySheet } from '@/ui/kit/DaySheet';
import { useLargeText } from '@/ui/kit/largeText';
import { Small } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';

/** What is ticked off, in the farmer's words. */
type About = { id: string; who: string; sum: number | null };

type Question = { title: string; about: string; answer: (day: string | null) => void };

const TITLE: Record<Payable, string> = { bill: 'When was it paid?', invoice: 'When did they pay?' };

/** Ticks off what was paid, and tells whether it did. `question` is the one for the day, where there is one to ask. */
export function useTickOff() {
  const [asked, ask] = useState<Question | null>(null);
  const [open, setOpen] = useState(false);
  const large = useLargeText(); // then the wheels take all the room

  const askDay = (kind: Payable, { who, sum }: About) =>
    new Promise<string | null>((resolve) => {
      const answer = (day: string | null) => {
        setOpen(false);
        resolve(day);
      };
      const about = [who, sum !== null && fmtMoney(sum)].filter(Boolean).join(' · ');
      ask({ title: TITLE[kind], about, answer });
      setOpen(true);
    });

  const markPaid = async (kind: Payable, about: About) => {
    const known = await trySave(() => dayToTickOff(kind, about.id));
    const day = known && (known.result ?? (await askDay(kind, about)));
    return !!day && !!(await trySave(() => tickOff(kind, about.id, day)));
  };

  const question = asked && (
    <DaySheet past title={asked.title} open={open} onPick={asked.answer} onClose={() => asked.answer(null)}>
      <Small>{large ? asked.about : `${asked.about}. The day decides which VAT return it’s in.`}</Small>
    </DaySheet>
  );
  return { markPaid, question };
}
