import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { addVisitor } from '@/lib/store/health/visitors';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Hint } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';

/** Puts somebody into the visitor book, today's or one who is expected. */
export default function VisitorScreen() {
  const { answers, picked, typed } = useAnswers(() => ({ name: '', reason: '', vehicle: '', visitedOn: todayHere() }));

  const save = async () => {
    const name = answers.name.trim();
    if (!name) return tell('One thing needed', 'Who came on.');
    const reason = answers.reason.trim() || null;
    const vehicle = answers.vehicle.trim() || null;
    if (await trySave(() => addVisitor({ ...answers, name, reason, vehicle }))) router.back();
  };

  return (
    <Screen>
      <Field label="Who" placeholder="J. Harper — vet" autoCapitalize="words" {...typed('name')} />
      <Field label="Why (optional)" placeholder="TB test" {...typed('reason')} />
      <Field
        label="Vehicle reg (optional)"
        placeholder="VX21 ABC"
        autoCapitalize="characters"
        autoCorrect={false}
        {...typed('vehicle')}
      />
      <DateField label="Date" {...picked('visitedOn')} />
      <BigButton title="Into the visitor book" onPress={save} />
      <Hint>Assurance schemes expect a visitor record — this one keeps itself.</Hint>
    </Screen>
  );
}
