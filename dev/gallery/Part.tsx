import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Parts of the kit that belong together, under their names. */
export const Part = ({ name, children }: { name: string; children: ReactNode }) => (
  <View style={styles.part}>
    <Mono role="heading" style={styles.name}>
      {name}
    </Mono>
    {children}
  </View>
);

/** Room for what fills a whole screen on the phone. */
export const Phone = ({ children }: { children: ReactNode }) => <View style={styles.phone}>{children}</View>;

/** What a press may take, to see that further ones do nothing meanwhile. */
export const later = () => new Promise((done) => setTimeout(done, 2000));

const styles = StyleSheet.create({
  part: { gap: 12 },
  name: { color: colors.flint },
  phone: { height: 360, borderWidth: 1, borderColor: colors.edge },
});
