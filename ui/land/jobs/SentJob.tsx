import { router, Stack } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { openLink } from '@/lib/device/links';
import { pageOf } from '@/lib/land/jobs/jobLink';
import { answerLines, billLines } from '@/lib/land/jobs/jobTexts';
import type { ReadJob } from '@/lib/land/jobs/readJobs';
import { areasOf, isSameContractor } from '@/lib/store/land/fieldJobs';
import { jobMessage } from '@/lib/store/land/jobMessage';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { tellFailure } from '@/ui/tellFailure';
import { colors } from '@/ui/theme';
import { FieldBoxes } from './FieldBoxes';
import { JobBoxes } from './JobBoxes';
import { JobMap } from './JobMap';
import { RulesCard } from './RulesCard';
import { SendButtons } from './SendButtons';
import { useJob } from './useJob';
import { WhoBoxes } from './WhoBoxes';

/** A job that a contractor has, his answer, and all of it open to change: what is changed goes with the next message. */
export function SentJob({ reload, ...given }: ReadJob & { reload: () => Promise<unknown> }) {
  const { job: stored, replies, bill } = given;
  const form = useJob({ ...given, onSent: reload });
  const { job, fields, farm, details, contractor, warnings, toggle, map, busy, stop, isUnsent } = form;
  useAskToLeave(isUnsent, busy, LOSES, busy ? stop : null); // while the link is waited for, Back only stops that
  const token = stored.shareToken;
  const isHis = isSameContractor(stored.contractorName, contractor.name);
  const { lines, isDone } = answerLines(stored, replies);
  return (
    <Screen style={styles.page}>
      <Stack.Screen options={{ title: job.ref ? `Job ${job.ref}` : 'Send a job', gestureEnabled: false }} />
      <JobMap {...form} ref={map} onFieldPress={toggle} />
      <Lines lines={lines} strong={isDone} />
      {bill && <Lines lines={billLines(bill, details.price, areasOf(job, fields))} />}
      <FieldBoxes {...form} />
      <JobBoxes {...form} />
      <WhoBoxes {...form} />
      <RulesCard warnings={warnings} />
      {fields.length > 0 && (
        <Card style={styles.card}>
          <Heading>The message</Heading>
          <Body>
            {jobMessage({
              job: { ...job, ref: job.ref ?? 'J-…' },
              fields,
              farmName: farm,
              link: pageOf((isHis && token) || '…'),
              warnings,
            })}
          </Body>
        </Card>
      )}
      <SendButtons {...form} title="Send again on WhatsApp" />
      <View>
        {token && <LinkLine title="See what the contractor sees" onPress={() => look(token)} />}
        <LinkLine title="All jobs sent" onPress={() => router.push('/field-jobs')} />
      </View>
    </Screen>
  );
}

const LOSES = 'What you changed here would be lost. It’s kept when you send it again.';

const look = (token: string) => openLink(pageOf(token)).catch((error) => tellFailure('Couldn’t open it', error));

const Lines = ({ lines: [first, ...others], strong = false }: { lines: readonly string[]; strong?: boolean }) => (
  <Card style={[styles.card, strong && styles.strong]}>
    <Heading>{first}</Heading>
    {others.map((line) => (
      <Body key={line}>{line}</Body>
    ))}
  </Card>
);

const styles = StyleSheet.create({
  page: { gap: 18 },
  card: { gap: 4 },
  strong: { borderColor: colors.ink },
});
