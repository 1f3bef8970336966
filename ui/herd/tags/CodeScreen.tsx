import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { CodeCamera, useCamera, type CameraState, type CodeCameraProps } from '@/lib/device/CodeCamera';
import { BigButton } from '@/ui/kit/BigButton';
import { useInsets } from '@/ui/kit/Frame';
import { Body } from '@/ui/kit/text';
import { Opening } from '@/ui/Opening';
import { colors } from '@/ui/theme';

type Props = Pick<CodeCameraProps, 'kinds' | 'onCode'> & {
  /** Why the farmer is asked for the camera. */
  why: string;
  /** What to do where there is none to use; else to type the number. */
  wayOn?: Partial<Record<CameraState, string>>;
  /** Lies over the head of the picture. */
  top?: ReactNode;
  /** Lies over the foot of the picture. */
  children: ReactNode;
};

/** The camera's picture as a screen, or the way to get it. */
export function CodeScreen({ why, wayOn = WAY_ON, top, children, ...reading }: Props) {
  const { state, ask, fail } = useCamera();
  const { bottom } = useInsets();
  if (state === 'open') {
    return (
      <View style={styles.ground}>
        <CodeCamera {...reading} onFail={fail} />
        {top && <View style={[styles.panel, styles.top]}>{top}</View>}
        <View style={[styles.panel, { paddingBottom: 20 + bottom }]}>{children}</View>
      </View>
    );
  }
  return (
    <View style={[styles.ground, styles.middle]}>
      {state === 'unknown' ? <Opening /> : <Body style={styles.words}>{why}</Body>}
      {wayOn[state] && <Body style={styles.words}>{wayOn[state]}</Body>}
      {(state === 'ask' || state === 'refused') && (
        <BigButton title="Allow the camera" variant="ghost" onPress={ask} style={styles.button} />
      )}
    </View>
  );
}

const WAY_ON: Partial<Record<CameraState, string>> = {
  refused: 'The camera is turned off for Tavrel. Allow it, or go back and type the number.',
  none: 'There’s no camera that works here. Go back and type the number.',
};

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: colors.black },
  middle: { justifyContent: 'center', padding: 24, gap: 18 },
  words: { textAlign: 'center', color: colors.milkFixed },
  button: { alignSelf: 'center', paddingHorizontal: 24 },
  panel: { position: 'absolute', left: 0, right: 0, bottom: 0, padding: 20, gap: 10, backgroundColor: '#111111D9' },
  top: { top: 0, bottom: 'auto' },
});
