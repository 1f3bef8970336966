import { StyleSheet } from 'react-native';
import { deskAddress } from '@/lib/account/desk';
import { Computers } from '@/ui/account/desk/Computers';
import { Emails } from '@/ui/account/desk/Emails';
import { Scanner } from '@/ui/account/desk/Scanner';
import { useDesk } from '@/ui/account/desk/useDesk';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Signs computers in to the farm, and out again. */
export default function UseOnAComputer() {
  const desk = useDesk();
  if (desk.scanning) return <Scanner onCode={desk.onCode} onCancel={desk.stopScan} />;
  return (
    <Screen style={styles.page}>
      <Body>
        Everything on this phone — the herd, the medicine book, the money — on a big screen at{' '}
        <Body style={styles.bold}>{deskAddress()}</Body>.
      </Body>
      <Card style={styles.card}>
        <Heading>Sign a computer in</Heading>
        <Body>Open {deskAddress()} on the computer, then scan the code it shows.</Body>
        <BigButton title="Scan the code" onPress={desk.scan} />
        <Live>{desk.status ? <Body style={styles.bold}>{desk.status}</Body> : null}</Live>
      </Card>
      <Computers {...desk} />
      <Emails {...desk} />
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  card: { gap: 12 },
  bold: { fontWeight: '700', color: colors.ink },
});
