import { router, Stack, useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { View } from 'react-native';
import { takeHandOff } from '@/lib/land/fence/fence';
import { fenceJob } from '@/lib/land/jobs/jobEdits';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Steps } from '@/ui/kit/Steps';
import { Body } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';
import { CheckAndSend } from './CheckAndSend';
import { ContractorStep } from './ContractorStep';
import { PickFields } from './PickFields';
import { useJob, type EditedJob } from './useJob';

type Props = Parameters<typeof useJob>[0] & {
  /** It was opened to send a fence that has just been worked out. */
  forFence?: boolean;
  startAt?: number;
  records: Records<unknown>;
};

/** Puts together a job for a contractor, and sends it. */
export function JobWizard({ forFence = false, startAt, records, ...given }: Props) {
  const form = useJob(given);
  const { job, fields, details, contractors, edit, send } = form;
  const { name, phone, email } = form.contractor;

  const wantsFence = job.task === 'fencing' || (forFence && !details.what);
  useFocusEffect(
    useCallback(() => {
      const plan = wantsFence && takeHandOff();
      if (plan) edit((was) => fenceJob(plan, was.what));
    }, [wantsFence, edit]),
  );

  return (
    <>
      {/* On a map a finger is drawn from side to side, as a swipe back goes. */}
      <Stack.Screen options={{ title: 'Send a job', gestureEnabled: false }} />
      <Steps
        startAt={startAt}
        onSave={() => send('whatsapp')}
        saveTitle="Send on WhatsApp"
        steps={[
          {
            key: 'fields',
            title: 'Which fields?',
            hint: 'Tap them on the map.',
            ready: fields.length > 0,
            missing: 'Tap at least one field on the map.',
            body: <PickFields {...form} records={records} />,
          },
          {
            key: 'job',
            title: 'What’s the job?',
            hint: 'Say it the way you would on the phone.',
            ready: !!details.what?.trim(),
            missing: 'Say what the job is.',
            body: <JobStep {...form} />,
          },
          {
            key: 'who',
            title: 'Who’s doing it?',
            hint: contractors.length
              ? 'Someone you’ve used before, or someone new.'
              : 'Their name and mobile. The job goes to them on WhatsApp.',
            ready: !!name.trim() && !!(phone.trim() || email.trim()),
            missing: 'Their name and their mobile.',
            body: <ContractorStep {...form} />,
          },
          { key: 'send', title: 'Check it and send', ownNext: true, body: <CheckAndSend {...form} /> },
        ]}
      />
    </>
  );
}

function JobStep({ job, fields, details: { what = '', fence }, edit }: EditedJob) {
  const workOut = () =>
    router.push({ pathname: '/fence', params: { ...(fields[0] && { field: fields[0].id }), back: '1' } });
  return (
    <View>
      <Field
        multiline
        autoFocus
        label="The job"
        placeholder="Power harrow and roll"
        value={what}
        onChangeText={(text) => edit({ what: text, typed: true })}
      />
      {job.task === 'fencing' &&
        (fence ? (
          <Card>
            <Body>{fence}</Body>
            <LinkLine title="Change the fence ›" onPress={workOut} />
          </Card>
        ) : (
          <BigButton variant="ghost" title="Work out the fence and materials" onPress={workOut} />
        ))}
    </View>
  );
}
