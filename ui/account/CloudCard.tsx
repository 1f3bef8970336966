import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { choose } from '@/lib/device/dialogs';
import { getFarmCode } from '@/lib/link/call';
import { isUnknownFarm } from '@/lib/link/failures';
import { isFarmClosed } from '@/lib/link/farm/closedFarm';
import { createFarmBackup, HasToStay, joinFarm, PhotosTooLarge } from '@/lib/link/farm/farm';
import { getLastSync, syncNow } from '@/lib/link/sync/sync';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Loaded } from '@/ui/kit/Loaded';
import { TagBadge } from '@/ui/kit/TagBadge';
import { Body, Heading, Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useOnReturn } from '@/ui/useRecords';
import { CodeBox } from './CodeBox';
import { StaffCode } from './StaffCode';

const readBackup = async () => ({
  code: await getFarmCode(),
  isClosed: await isFarmClosed(),
  lastSync: await getLastSync(),
});

/** Works on the farm's backup and says in the card's last line how that goes. */
type Run = (work: () => Promise<unknown>, words: string) => Promise<void>;
type Working = { busy: boolean; run: Run };

/** The farm's backup: turning it on, sharing it with another phone, or moving this phone to another farm. */
export function CloudCard() {
  const backup = useOnReturn(readBackup); // not while a run is under way: the farm isn't backed up before it ends
  const [busy, setBusy] = useState(false);
  const [status, setStatus] = useState('');

  const run: Run = async (work, words) => {
    setBusy(true);
    setStatus(words);
    let outcome = 'Done.';
    try {
      await work();
    } catch (error) {
      outcome = isUnknownFarm(error) && (await isFarmClosed()) ? '' : whyNot(error); // the card itself says so
    }
    await backup.reload(); // a phone may be on its new farm though the first sync there failed
    setStatus(outcome);
    setBusy(false);
  };

  return (
    <Card style={styles.card}>
      <Heading>Cloud backup & second phone</Heading>
      <Loaded records={backup}>
        {({ code, isClosed, lastSync }) =>
          isClosed ? (
            <Closed busy={busy} run={run} />
          ) : code ? (
            <BackedUp code={code} lastSync={lastSync} busy={busy} run={run} onStatus={setStatus} />
          ) : (
            <OnThisPhoneOnly busy={busy} run={run} />
          )
        }
      </Loaded>
      <Live>{status ? <Body>{status}</Body> : null}</Live>
    </Card>
  );
}

function whyNot(error: unknown) {
  if (isUnknownFarm(error)) return "That code doesn't match a farm.";
  return error instanceof HasToStay ? error.message : 'No signal — will retry on the next save.';
}

const TurnOn = ({ busy, run }: Working) => (
  <BigButton
    title={busy ? 'Setting up…' : 'Turn on cloud backup'}
    disabled={busy}
    onPress={() => run(() => createFarmBackup('Tavrel farm'), 'Setting up…')}
  />
);

/** No other farm can be joined from here: that empties the phone, and its records are nowhere else. */
const Closed = ({ busy, run }: Working) => (
  <>
    <Body>{CLOSED}</Body>
    <TurnOn busy={busy} run={run} />
  </>
);

function OnThisPhoneOnly({ busy, run }: Working) {
  const [code, setCode] = useState('');
  return (
    <>
      <Body>
        Records currently live on this phone only. Turn on backup so they survive a lost phone — and share the farm with
        a second one.
      </Body>
      <TurnOn busy={busy} run={run} />
      <Body>or join an existing farm</Body>
      <CodeBox placeholder="Farm code e.g. HILLTOPS" value={code} onChangeText={setCode} />
      <BigButton
        variant="ghost"
        title="Join farm"
        disabled={busy || !code.trim()}
        onPress={() => run(() => joinFarm(code), 'Joining…')}
      />
    </>
  );
}

type BackedUpProps = Working & { code: string; lastSync: string | null; onStatus: (words: string) => void };

const BackedUp = ({ code, lastSync, busy, run, onStatus }: BackedUpProps) => (
  <>
    <Body>{SHARE_IT}</Body>
    <TagBadge text={code} size="l" />
    <Body style={styles.warning}>
      This code opens everything, the books included. Only give it to family or a partner.
    </Body>
    <StaffCode key={code} busy={busy} onStatus={onStatus} />
    <BigButton
      variant="ghost"
      title={busy ? 'Syncing…' : 'Sync now'}
      disabled={busy}
      onPress={() => run(syncNow, 'Syncing…')}
    />
    {lastSync && <Mono>LAST SYNC {new Date(lastSync).toLocaleString('en-GB')}</Mono>}
    <OtherFarm busy={busy} run={run} />
  </>
);

/** A farm that was closed meanwhile shows in the run, before the join empties the phone. */
async function switchTo(code: string) {
  await syncNow();
  try {
    await joinFarm(code);
  } catch (error) {
    if (!(error instanceof PhotosTooLarge)) throw error;
    const answer = await choose('Change farm without them?', `${error.message} ${GONE_FROM_VIEW}`, [
      { label: 'Stay here', style: 'cancel' },
      'Change farm',
    ]);
    if (answer === 'Stay here') throw error;
    await joinFarm(code, true);
  }
}

function OtherFarm({ busy, run }: Working) {
  const [open, setOpen] = useState(false);
  const [code, setCode] = useState('');
  if (!open) return <LinkLine title="Join a different farm" onPress={() => setOpen(true)} />;
  return (
    <>
      <Heading>Join a different farm</Heading>
      <Body>{SWITCH}</Body>
      <CodeBox placeholder="Farm code" value={code} onChangeText={setCode} />
      <Pair>
        <BigButton
          title="Join"
          disabled={busy || !code.trim()}
          onPress={() => run(() => switchTo(code), 'Joining…').then(() => setOpen(false))}
          half
        />
        <BigButton
          variant="ghost"
          title="Cancel"
          onPress={() => {
            setOpen(false);
            setCode('');
          }}
          half
        />
      </Pair>
    </>
  );
}

const CLOSED =
  'This farm was closed on another phone and is no longer backed up. All its records are still on this phone. Turn on backup so they survive a lost phone. The farm then gets a new code.';
const SHARE_IT =
  "Backed up. To put the farm on another phone (yours or your partner's), enter this code in its Tavrel app:";
const GONE_FROM_VIEW =
  "On the other farm you won't see them any more. The bills and receipts themselves are safe with your current farm.";
const SWITCH =
  "Enter the other farm's code. This phone saves everything to your current farm first, then switches to the other one. Nothing is lost, and nothing is copied across.";

const styles = StyleSheet.create({
  card: { gap: 12 },
  warning: { color: colors.twine },
});
