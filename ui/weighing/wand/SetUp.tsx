import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { keyboardNote, MAKES, pairingSteps, type Make } from '@/lib/weighing/wand/wands';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';
import { Numbered } from './Numbered';

/** How a wand is paired, make by make; `nearby` are the Bluetooth names heard. */
export function SetUp({ nearby }: { nearby: readonly string[] }) {
  const [make, setMake] = useState<Make>('trutest');
  return (
    <View style={styles.steps}>
      <Body>
        Your wand connects as a Bluetooth keyboard: every tag it reads is typed straight into Tavrel. Wherever there’s a
        tag box — picking animals for a medicine or a move, Livestock’s search, Your flock — read the tag and the animal
        is picked.
      </Body>
      <Heading>Your wand</Heading>
      <Chips options={MAKES} value={make} onChange={setMake} />
      {make === 'shearwell' ? (
        <Shearwell />
      ) : (
        <Card style={styles.card}>
          <Numbered lines={pairingSteps(make)} />
          <Small>{keyboardNote()}</Small>
        </Card>
      )}
      {nearby.length > 0 && (
        <>
          <Heading>Bluetooth readers nearby</Heading>
          <Body>
            {`For a direct connection later — not needed for keyboard mode. ${nearby.slice(0, 6).join(' · ')}`}
          </Body>
        </>
      )}
    </View>
  );
}

const Shearwell = () => (
  <Card style={[styles.card, styles.warned]}>
    <Heading style={styles.warning}>Shearwell stick readers can't connect to Tavrel yet</Heading>
    <Body>
      Shearwell's readers, like the SDL440S, only talk to Shearwell's own apps. They have no keyboard mode, so there's
      no setting to switch on. We're working on a direct connection.
    </Body>
    <Body>Until then, type the last few digits of the tag in any tag box and Tavrel finds the animal.</Body>
    {usePack().features.passports && <Body>For cattle, you can also scan the barcode on the passport.</Body>}
    <Small>Got a Tru-Test, Allflex or other reader with a keyboard (HID) mode? Choose it above.</Small>
  </Card>
);

const styles = StyleSheet.create({
  steps: { gap: 10 },
  card: { gap: 8 },
  warned: { borderColor: colors.twine },
  warning: { color: colors.twine },
});
