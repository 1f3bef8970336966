import { StyleSheet } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import { useHmrcSignIn } from '../useHmrcSignIn';

type Props = {
  /** Signed in already, but not for Income Tax. */
  lacksPermission: boolean;
  load: () => Promise<unknown>;
};

export function SignInForTax({ lacksPermission, load }: Props) {
  const { opening, signIn } = useHmrcSignIn(load);
  return (
    <Card style={styles.card}>
      <Body>
        {lacksPermission
          ? 'Sign in to HMRC again — Income Tax needs its own permission.'
          : 'Sign in to HMRC with your own Government Gateway login. You do this once.'}
      </Body>
      <BigButton title={opening ? 'Opening HMRC…' : 'Sign in to HMRC'} disabled={opening} onPress={signIn} />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 12 } });
