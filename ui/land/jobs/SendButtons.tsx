import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Live } from '@/ui/kit/Live';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import type { EditedJob } from './useJob';

type Props = Pick<EditedJob, 'busy' | 'send' | 'stop'> & { title: string };

/** The ways out of the phone, and while one is taken, that it is. Whoever leaves them sends nothing. */
export function SendButtons({ title, busy, send, stop }: Props) {
  useEffect(() => stop, [stop]);
  return busy ? (
    <Live role="status" style={styles.busy}>
      <ActivityIndicator color={colors.pasture} />
      <Body>Getting the map ready…</Body>
    </Live>
  ) : (
    <View style={styles.buttons}>
      <BigButton title={title} onPress={() => send('whatsapp')} />
      <Pair>
        <BigButton half variant="ghost" title="Email" onPress={() => send('email')} />
        <BigButton half variant="ghost" title="Other" onPress={() => send('share')} />
      </Pair>
    </View>
  );
}

const styles = StyleSheet.create({
  busy: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 12, minHeight: 110 },
  buttons: { gap: 10 },
});
