import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shareText } from '@/lib/device/share';
import { getWorkerCode } from '@/lib/link/farm/farm';
import { BigButton } from '@/ui/kit/BigButton';
import { TagBadge } from '@/ui/kit/TagBadge';
import { Body, Label } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';
import { colors, radius } from '@/ui/theme';

const ON_THEIR_PHONE =
  "On their phone: Tavrel › Farm settings › Work on someone else's farm, then this code. They can put their hours in and see nothing else.";
const INVITATION =
  "To put your hours in for us on Tavrel: open Tavrel, More › Farm settings › Work on someone else's farm, and enter this code: ";

type Props = { busy: boolean; onStatus: (words: string) => void };

/** The code by which staff put their own phones on the farm, once it is asked for. */
export function StaffCode({ busy, onStatus }: Props) {
  const [code, setCode] = useState('');
  const fetchCode = () => getWorkerCode().then(setCode, () => onStatus('No signal. Try again when you have bars.'));
  if (!code) return <BigButton variant="ghost" title="Add an employee" disabled={busy} onPress={fetchCode} />;
  return (
    <View style={styles.box}>
      <Label>Staff code</Label>
      <TagBadge text={code} />
      <Body>{ON_THEIR_PHONE}</Body>
      <BigButton
        variant="ghost"
        title="Send it to them"
        onPress={() => shareText(INVITATION + code).catch((error) => tellFailure("Couldn't share it", error))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: 10, padding: 14, borderWidth: 1, borderColor: colors.edge, borderRadius: radius.control },
});
