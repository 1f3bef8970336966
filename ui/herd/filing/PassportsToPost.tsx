import { StyleSheet } from 'react-native';
import { isWithBcms } from '@/lib/base/regions';
import { pastDay } from '@/lib/base/when';
import { BCMS_ADDRESS, markPassportReturned, type PassportToReturn } from '@/lib/store/herd/reports';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading } from '@/ui/kit/text';
import type { Copying } from '@/ui/kit/useCopied';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';
import { DueLine } from './DueLine';

type Props = Copying & { passports: readonly PassportToReturn[] };

/** The passports of dead cattle, which go back by post whether the deaths are reported or not. */
export function PassportsToPost({ passports, copied, copy }: Props) {
  const toBcms = isWithBcms(usePack());
  return (
    <>
      <Heading>Passports to post back</Heading>
      <Body>{TWO_JOBS}</Body>
      {passports.map(({ reportId, animalTag, diedOn, daysLeft, dueDate }) => (
        <Card key={reportId} style={styles.card}>
          <TagNo tag={animalTag} />
          <Body>{`Died ${pastDay(diedOn)}`}</Body>
          <DueLine todo="Post it by" daysLeft={daysLeft} dueDate={dueDate} />
          <Body style={styles.small}>{toBcms ? TICK_THE_BOX : SEE_THE_PASSPORT}</Body>
          <Pair>
            {toBcms && (
              <BigButton
                variant="ghost"
                title={copied === `address ${reportId}` ? 'Copied' : 'Copy the address'}
                onPress={() => copy(`address ${reportId}`, BCMS_ADDRESS)}
                half
              />
            )}
            <BigButton
              variant="ghost"
              title="I've posted it"
              onPress={() => trySave(() => markPassportReturned(reportId))}
              half
            />
          </Pair>
        </Card>
      ))}
    </>
  );
}

const TWO_JOBS =
  "Reporting a death and returning the passport are two different jobs. The passport is a paper document and has to go in the post within 7 days — there's no way to email it.";
const TICK_THE_BOX = `If the death is already reported you don't fill the passport in — just tick the box on it and post it to ${BCMS_ADDRESS}.`;
const SEE_THE_PASSPORT = 'Post it to the address printed on it.';

const styles = StyleSheet.create({
  card: { gap: 6 },
  small: { fontSize: 14, lineHeight: 20 },
});
