import { useLocalSearchParams } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import {
  hasDay,
  hasHours,
  named,
  readRecentWorkers,
  saveShift,
  summaryOf,
  type ShiftAnswers,
} from '@/lib/staff/shiftForm';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Steps } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Hint } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useOnReturn } from '@/ui/useRecords';

/** Puts down the hours that someone worked on a day. */
export default function Shift() {
  const { worker = '', date } = useLocalSearchParams<{ worker?: string; date?: string }>();
  const recent = useOnReturn(readRecentWorkers).data ?? [];
  const { answers, answer, picked, typed } = useAnswers<ShiftAnswers>(() => ({
    worker,
    hours: '',
    rate: '',
    workedOn: date ?? todayHere(),
  }));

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
                  options={recent.map(({ worker: name }) => ({ key: name, label: name }))}
                  value={answers.worker}
                  onChange={(name) => answer((was) => named(name, was, recent, true))}
                />
              )}
              <Field
                label={recent.length ? 'Or someone new' : 'Name'}
                placeholder="Rhys"
                autoCapitalize="words"
                value={answers.worker}
                onChangeText={(name) => answer((was) => named(name, was, recent))}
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
          body: <Field label="£ an hour" placeholder="14.50" keyboardType="decimal-pad" {...typed('rate')} />,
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
