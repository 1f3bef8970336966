import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { CodeScreen } from '@/ui/herd/tags/CodeScreen';
import { BigButton } from '@/ui/kit/BigButton';
import { Heading } from '@/ui/kit/text';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { colors } from '@/ui/theme';

const KINDS = ['qr'] as const;

type Props = { onCode: (text: string) => void; onCancel: () => void };

/** Reads the code that a computer shows. Back closes it, and not the screen that it covers. */
export function Scanner({ onCode, onCancel }: Props) {
  useOwnBack({ own: true, onBack: onCancel, leaving: useRef(false) });
  return (
    <CodeScreen
      why="Tavrel needs the camera to read the code on the computer."
      wayOn={WAY_ON}
      kinds={KINDS}
      onCode={onCode}
      top={<Heading style={styles.hint}>Point at the code on the computer screen</Heading>}
    >
      <BigButton title="Cancel" variant="ghost" onPress={onCancel} />
    </CodeScreen>
  );
}

const WAY_ON = {
  refused: 'The camera is turned off for Tavrel. Allow it, then scan the code.',
  none: 'There’s no camera that works here. Scan the code with another of the farm’s phones.',
};

const styles = StyleSheet.create({ hint: { textAlign: 'center', color: colors.milkFixed } });
