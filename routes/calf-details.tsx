import { useLocalSearchParams } from 'expo-router';
import { birthWeight, CALVINGS, NO_DETAILS, saveCalfDetails, SUCKLINGS } from '@/lib/herd/breeding/calfDetails';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { Steps, type WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';

/** More about a calf whose birth was just saved. Every question may be skipped. */
export default function CalfDetails() {
  const { id = '', dob, tag } = useLocalSearchParams<{ id: string; dob?: string; tag?: string }>();
  const { answers, answer, typed } = useAnswers(NO_DETAILS);
  const { calving, sucking, weight, notes } = answers;
  const kg = birthWeight(weight);

  const steps: WizardStep[] = [
    {
      key: 'calving',
      title: 'How did the calving go?',
      hint: 'Skip anything you don’t keep.',
      body: (
        <>
          <Chips
            options={CALVINGS.map(named)}
            value={calving}
            onChange={(next) => answer({ calving: next === calving ? '' : next })}
          />
          <Label>Did the calf suck?</Label>
          <Chips
            options={SUCKLINGS.map(named)}
            value={sucking}
            onChange={(next) => answer({ sucking: next === sucking ? '' : next })}
          />
        </>
      ),
    },
    {
      key: 'weight',
      title: 'Birth weight?',
      hint: 'Optional.',
      body: <Field label="Kilos" placeholder="40" keyboardType="decimal-pad" {...typed('weight')} />,
    },
    {
      key: 'notes',
      title: 'Anything else?',
      hint: 'Optional.',
      body: <Field multiline label="Notes" placeholder="Weak at first, picked up by evening" {...typed('notes')} />,
    },
    {
      key: 'check',
      title: 'Check and save',
      body: (
        <Summary
          rows={[
            ['Calf', tag || 'Not tagged yet'],
            ['Calving', calving || 'Not said'],
            ['Sucking', sucking || 'Not said'],
            ['Birth weight', kg ? `${kg} kg` : 'Not weighed'],
            ['Notes', notes.trim()],
          ]}
        />
      ),
    },
  ];
  return <Steps steps={steps} onSave={() => saveCalfDetails(id, answers, dob)} saveTitle="Save — onto the calf" />;
}
