import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { closeForGood, whyNotClosed } from '@/lib/account/close';
import { exportEverything } from '@/lib/account/export';
import { choose, isSure, tell } from '@/lib/device/dialogs';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';

type Exported = { file: string; records: number; shared: boolean };

/** Taking all records away as a file, and deleting them for good: the second only after the first. */
export function YourDataCard() {
  const [exported, setExported] = useState<Exported>();
  const [busy, setBusy] = useState(false);
  const [terms, setTerms] = useState(false);

  const doExport = async () => {
    setBusy(true);
    try {
      const { file, counts, shared } = await exportEverything();
      setExported({ file, shared, records: Object.values(counts).reduce((sum, count) => sum + count, 0) });
    } catch (error) {
      await tellFailure("Couldn't make the file", error);
    } finally {
      setBusy(false);
    }
  };

  const doClose = async () => {
    if (!exported) {
      const answer = await choose('Export first', EXPORT_FIRST, [{ label: 'Cancel', style: 'cancel' }, 'Export now']);
      return answer === 'Export now' ? doExport() : undefined;
    }
    if (!(await isSure('Close your account?', NO_UNDO, 'Close it for good', 'Keep my account'))) return;
    setBusy(true);
    try {
      // Where the phone couldn't share the export, the copy on it is the only one.
      await closeForGood(exported.shared ? undefined : exported.file);
      await tell('Closed', 'Your account and all its records have been deleted. Thanks for giving Tavrel a go.');
      router.replace('/');
    } catch (error) {
      await tell("Couldn't close it", whyNotClosed(error));
    } finally {
      setBusy(false);
    }
  };

  return (
    <Card style={styles.card}>
      <Heading>Your data</Heading>
      <Pair>
        <BigButton
          variant="ghost"
          title={busy ? 'Working…' : 'Export everything'}
          disabled={busy}
          onPress={doExport}
          half
        />
        <BigButton variant="ghost" title="Delete account" disabled={busy} onPress={doClose} half />
      </Pair>
      <Live>
        {exported && (
          <Body>
            Exported: {exported.records} records in {exported.file}
          </Body>
        )}
      </Live>
      <LinkLine title={terms ? 'Hide terms' : 'Terms ›'} open={terms} onPress={() => setTerms(!terms)} />
      {terms && <Body>{TERMS}</Body>}
    </Card>
  );
}

const EXPORT_FIRST =
  'Take a copy of your records before deleting — you have to keep movement records for 10 years and the medicine book for 5, and after this they exist nowhere else.';
const NO_UNDO =
  "Everything goes: the herd, the medicine book, the money, the cloud backup, this phone's copy. There is no undo. Your export file is the only copy left after this — make sure it is saved somewhere. It has no photos in it.";
const TERMS =
  "Your records are yours. Never sold, never shared without your say-so. Export gives you everything — the herd, the medicine book, the money — as one file your accountant can open. Deleting your account removes the farm from Tavrel's cloud and this phone, for good.";

const styles = StyleSheet.create({
  card: { gap: 12 },
});
