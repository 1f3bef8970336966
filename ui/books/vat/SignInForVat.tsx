/*
 * Draws the card that offers the HMRC sign-in and leaves the work to useHmrcSignIn. The button
 * stays disabled until the load after the sign-in has ended too.
 */
import { StyleSheet } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { useHmrcSignIn } from '../useHmrcSignIn';

type Props = {
  /** It was signed in, and HMRC wants that anew. */
  hasRunOut: boolean;
  /**
   * Also runs when the sign-in was cancelled or expired, but not when connecting threw.
   */
  load: () => Promise<unknown>;
};

export function SignInForVat({ hasRunOut, load }: Props) {
  // This text is for a sign-in that expired; other failures have their own.
  const { opening, signIn } = useHmrcSignIn(load, 'That took too long. Try again.');
  return (
    <Card style={styles.card}>
      <Heading>Send your VAT returns from here</Heading>
      <Body>
        {hasRunOut
          ? 'The link to HMRC has run out. Sign in again and carry on.'
          : "Sign in to HMRC once, with the business's Government Gateway login. Tavrel works each return out from your books; you check it and send it."}
      </Body>
      <BigButton title={opening ? 'Opening HMRC…' : 'Sign in to HMRC'} disabled={opening} onPress={signIn} />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 12 } });
