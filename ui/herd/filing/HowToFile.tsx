import { StyleSheet } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { openLink, openPage } from '@/lib/device/links';
import { BCMS_LINE, CTS_ONLINE } from '@/lib/herd/filing/bcms';
import { leftOutWords } from '@/lib/herd/filing/ctsFile';
import { shareCtsFile } from '@/lib/herd/filing/toFile';
import { DEATH_REPORT_DAYS, type DueReport } from '@/lib/store/herd/reports';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';

type Props = { due: readonly DueReport[]; isAgent: boolean };

/** How the reports get to the cattle register. BCMS takes them from its agent, in one file or over the phone. */
export function HowToFile({ due, isAgent }: Props) {
  const { features, livestock } = usePack();
  const { cattleRegister, reportDays } = livestock;
  const how = features.toFile ? BY_FILE : `Report each one to ${cattleRegister} yourself, then mark it here.`;
  const late = due.filter(({ daysLeft }) => daysLeft < 0).length;
  return (
    <>
      {isAgent && (
        <Card style={styles.agent}>
          <Heading>Tavrel files these for you ✓</Heading>
          <Body>{AS_YOUR_AGENT}</Body>
        </Card>
      )}
      <Body>
        {`Movements must reach ${cattleRegister} within ${reportDays} days, deaths within ${DEATH_REPORT_DAYS}. ${how}`}
      </Body>
      {late > 0 && (
        <Body style={styles.late}>
          {`${late} ${late === 1 ? 'is' : 'are'} already past the deadline. Late is still better than never.`}
        </Body>
      )}
      {features.toFile && <ToBcms due={due} />}
    </>
  );
}

const ToBcms = ({ due }: Pick<Props, 'due'>) => (
  <>
    <BigButton title={`Make the upload file — ${due.length}`} onPress={() => makeFile(due)} />
    <Body style={styles.small}>{STEPS}</Body>
    <Pair>
      <BigButton title="Open CTS Online" onPress={openCts} half />
      <BigButton variant="ghost" title="Phone it in" onPress={phone} half />
    </Pair>
    <Body style={styles.small}>{SELF_SERVICE}</Body>
  </>
);

async function makeFile(due: readonly DueReport[]) {
  try {
    const file = await shareCtsFile(due);
    if (!file.rows) await tell('Nothing to put in the file', NO_TAGS);
    else if (file.skipped.length) await tell('Some left out', leftOutWords(file));
  } catch (error) {
    await tellFailure("Couldn't make the file", error);
  }
}

const openCts = () =>
  openPage(CTS_ONLINE, { sheet: true })
    .catch(() => openLink(CTS_ONLINE))
    .catch(() => {});

/** A tablet may have no dialler; the number stands beneath. */
const phone = () => openLink(BCMS_LINE).catch(() => {});

const AS_YOUR_AGENT =
  "As your BCMS agent, Tavrel sends them first thing each morning and marks them done here once BCMS has them. You only need the steps below if you'd rather do one yourself.";
const BY_FILE =
  "Make the file below, upload it on CTS Online, check what it shows you and press Send. That last press is yours — it's your declaration, not ours.";
const STEPS = [
  "1. Make the file — if Tavrel isn't in the picker later, tap Save to Files and put it in Downloads.",
  '2. Open CTS Online below and log in.',
  `3. In the left-hand menu tap "Uploads and Downloads" — near the bottom, below all the Register options. Not "Register Uploaded Movements/Deaths", that one's for typing them in by hand.`,
  '4. Choose Movements/Deaths, then Choose file, then Upload file.',
  '5. It fills the whole form in for you. Check it, then press Send.',
  'Your Government Gateway login stays between you and Defra — we never see it.',
].join('\n');
const SELF_SERVICE = 'The self-service line (0345 011 1212) is open 24 hours and takes up to 50 movements in one call.';
const NO_TAGS = "None of these have a full UK eartag yet, so there's nothing CTS would accept.";

const styles = StyleSheet.create({
  agent: { gap: 6, borderColor: colors.pasture },
  late: { fontWeight: '700', color: colors.twine },
  small: { fontSize: 14, lineHeight: 20 },
});
