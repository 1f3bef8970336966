import { useLocalSearchParams } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import {
  hasDay,
  hasHours,
  named,
  readLastRates,
  saveShift,
  summaryOf,
  withRate,
  type Typed,
} from '@/lib/staff/shiftForm';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Steps } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Hint } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useOnReturn } from '@/ui/useRecords';

/** So many of those who worked last are there to pick. */
const CHIPS = 8;

/** Puts down the hours that someone worked on a day. */
export default function Shift() {
  const { worker = '', date } = useLocalSearchParams<{ worker?: string; date?: string }>();
  const rates = useOnReturn(readLastRates).data;
  const recent = [...(rates?.keys() ?? [])].slice(0, CHIPS);
  const form = useAnswers<Typed>(() => ({ worker, hours: '', workedOn: date ?? todayHere() }));
  const { answer, picked, typed } = form;
  const answers = withRate(form.answers, rates);
  const name = (who: string) => answer((was) => named(who, was));

  return (
    <Steps
      startAt={worker ? 1 : 0}
      onSave={() => saveShift(answers)}
      saveTitle="Save the hours"
      steps={[
        {
          key: 'who',
          title: 'Who worked?',
          ready: !!answers.worker.trim(),
          missing: 'Say who worked.',
          body: (
            <>
              {recent.length > 0 && (
                <Chips
                  options={recent.map((who) => ({ key: who, label: who }))}
                  value={answers.worker}
                  onChange={name}
                />
              )}
              <Field
                label={recent.length ? 'Or someone new' : 'Name'}
                placeholder="Rhys"
                autoCapitalize="words"
                value={answers.worker}
                onChangeText={name}
              />
            </>
          ),
        },
        {
          key: 'hours',
          title: 'How many hours?',
          ready: hasHours(answers),
          missing: 'Put the hours in, like 7.5.',
          body: <Field autoFocus label="Hours" placeholder="7.5" keyboardType="decimal-pad" {...typed('hours')} />,
        },
        {
          key: 'rate',
          title: 'What do they get an hour?',
          hint: 'Leave it empty if you’d rather not say.',
          body: (
            <Field
              label="£ an hour"
              placeholder="14.50"
              keyboardType="decimal-pad"
              {...typed('rate')}
              value={answers.rate}
            />
          ),
        },
        {
          key: 'when',
          title: 'Which day?',
          ready: hasDay(answers),
          body: <DateField label="Date" {...picked('workedOn')} />,
        },
        {
          key: 'check',
          title: 'Check and save',
          body: (
            <>
              <Summary rows={summaryOf(answers)} />
              <Hint>Wages are totted up per worker in Timesheets — Money tab.</Hint>
            </>
          ),
        },
      ]}
    />
  );
}
