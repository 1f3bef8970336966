import { addDays, isDay } from '@/lib/base/days';
import { askText } from '@/lib/device/dialogs';
import { readDecimal } from '@/lib/staff/figures';
import { dayLabel } from '@/lib/staff/myHours';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Heading } from '@/ui/kit/text';
import type { HoursForm } from './useHoursForm';

type Props = { form: HoursForm; today: string; onSave: () => Promise<void> };

/** Where a worker puts down the hours of a day. */
export function HoursCard({ form, today, onSave }: Props) {
  const { answers, answer, typed, saving } = form;
  const hours = readDecimal(answers.hours) ?? 0;
  const title = hours > 0 ? `Put down ${hours} hours` : 'Put down my hours';
  return (
    <Card>
      <Heading>Put your hours down</Heading>
      <DayChips
        day={answers.workedOn ?? answers.typedOn ?? today}
        today={today}
        still={saving}
        onPick={(workedOn) => answer({ workedOn })}
      />
      <Field label="Hours" placeholder="9" keyboardType="decimal-pad" {...typed('hours')} />
      <Field label="What you were on (optional)" placeholder="Silage, second cut" {...typed('note')} />
      <BigButton title={saving ? 'Saving…' : title} disabled={saving} onPress={onSave} />
    </Card>
  );
}

type ChipsProps = { day: string; today: string; still: boolean; onPick: (day: string) => void };

function DayChips({ day, today, still, onPick }: ChipsProps) {
  const yesterday = addDays(today, -1);
  const isOther = day !== today && day !== yesterday;
  const askDay = async () => {
    const typed = (await askText('Which day?', 'Type it as 2026-09-20'))?.trim();
    if (isDay(typed)) onPick(typed);
  };
  const options = [
    { key: 'today', label: 'Today' },
    { key: 'yesterday', label: 'Yesterday' },
    { key: 'other', label: isOther ? dayLabel(day, today) : 'Another day' },
  ] as const;
  return (
    <Chips
      options={options}
      value={isOther ? 'other' : day === today ? 'today' : 'yesterday'}
      onChange={(key) => {
        if (still) return;
        if (key === 'other') void askDay();
        else onPick(key === 'today' ? today : yesterday);
      }}
    />
  );
}
