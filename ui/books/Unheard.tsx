import { StyleSheet } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Live } from '@/ui/kit/Live';
import { Missing } from '@/ui/kit/Loaded';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  /** Why the last asking failed; empty while one is under way. */
  say: string;
  load: () => Promise<unknown>;
  /** Something is shown already that this takes the trust from. */
  warns?: boolean;
};

/** Stands where HMRC's answer isn't there yet: it waits, or says what went wrong and offers to try again. */
export const Unheard = ({ say, load, warns }: Props) =>
  say ? (
    <Live role="alert" style={styles.words}>
      <Body style={warns ? styles.warning : styles.quiet}>{say}</Body>
      <BigButton title="Try again" variant="ghost" onPress={() => load().catch(() => {})} />
    </Live>
  ) : (
    <Missing failed={false} reload={async () => true} />
  );

const styles = StyleSheet.create({
  words: { gap: 10 },
  quiet: { color: colors.flint },
  warning: { color: colors.twine },
});
