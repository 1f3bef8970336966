import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { getFarmCode } from '@/lib/link/call';
import { isRefusedAs } from '@/lib/link/failures';
import { getAboutYou } from '@/lib/link/farm/aboutYou';
import { joinAsWorker } from '@/lib/staff/worker';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** Puts this phone on somebody else's farm as staff. */
export default function JoinWorker() {
  const farmCode = useRecords(getFarmCode).data;
  const aboutYou = useRecords(getAboutYou).data;
  const { answers, answer, typed } = useAnswers({ code: '', name: undefined as string | undefined });
  const [joining, setJoining] = useState(false);
  const { code, name = aboutYou?.name ?? '' } = answers;

  const join = async () => {
    if (code.trim().length < 6) return tell('The code', 'Eight letters and numbers, from whoever you work for.');
    if (!name.trim()) return tell('Your name', 'So the boss knows whose hours these are.');
    setJoining(true);
    await joinFarm(code, name);
    setJoining(false);
  };

  return (
    <Screen style={styles.page}>
      {farmCode && <Words title="This phone runs a farm">{PUT_AWAY}</Words>}
      <View>
        <Body style={styles.why}>{WHY}</Body>
        <Field
          label="The code from your boss"
          placeholder="H5W9TRN3"
          autoCapitalize="characters"
          autoCorrect={false}
          value={code}
          onChangeText={(text) => answer({ code: text.toUpperCase() })}
        />
        <Field
          label="Your name"
          placeholder="Sam Thornton"
          autoCapitalize="words"
          autoCorrect={false}
          {...typed('name')}
          value={name}
        />
        <BigButton title={joining ? 'Joining…' : 'Join the farm'} disabled={joining} onPress={join} />
      </View>
      <Words title="What you'll see">{ONLY_YOURS}</Words>
    </Screen>
  );
}

const Words = ({ title, children }: { title: string; children: string }) => (
  <Card style={styles.card}>
    <Heading>{title}</Heading>
    <Body>{children}</Body>
  </Card>
);

async function joinFarm(code: string, name: string) {
  try {
    const { farm } = await joinAsWorker(code, name);
    const on = `You're on ${farm || 'the farm'}. Put your hours down as you work them and they go to the boss to approve.`;
    await tell('You’re in', on, 'Right');
    router.replace('/worker');
  } catch (error) {
    if (isRefusedAs(error, 'does not match'))
      return tell("That code doesn't match a farm", 'Check it with the boss — it should be eight letters and numbers.');
    await tell("Couldn't join", (await fullPhone()) ?? NO_SIGNAL);
  }
}

const PUT_AWAY =
  "Join as staff and the farm is put away while you're in there — you'll see one screen for hours and nothing else. Tap Leave this farm at the bottom of it and everything comes back exactly as it was. You'll want signal for that bit.";
const WHY =
  'Working for a farm that uses Tavrel? Put in the code they gave you and your hours go straight to them — no more scraps of paper at the end of the month.';
const ONLY_YOURS =
  'Your own hours and nothing else. Not the stock, not the money, not what anyone is paid — yours included. The boss sees your hours and taps to approve them.';
const NO_SIGNAL = 'Needs a bit of signal for this first bit. Try again when you have bars.';

const styles = StyleSheet.create({ page: { gap: 18 }, why: { marginBottom: 18 }, card: { gap: 6 } });
