import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '@/ui/icons';
import { Card } from '@/ui/kit/Card';
import { Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { number: number; title: string; done: boolean; children: ReactNode };

/** One of the numbered steps of a year's end; a tick takes the number's place once it is done. */
export const StepCard = ({ number, title, done, children }: Props) => (
  <Card style={styles.card}>
    <View style={styles.head}>
      <View role="img" aria-label={done ? 'Done' : `Step ${number}`} style={[styles.badge, done && styles.done]}>
        {done ? (
          <Icon name="tick" size={18} color={colors.bg} />
        ) : (
          <Text maxFontSizeMultiplier={1.3} style={styles.number}>
            {number}
          </Text>
        )}
      </View>
      <Heading style={styles.title}>{title}</Heading>
    </View>
    {children}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  badge: {
    minWidth: 32,
    minHeight: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.ink,
    borderRadius: 999,
  },
  done: { backgroundColor: colors.ink },
  number: { fontWeight: '800', fontSize: 15 },
  title: { flex: 1 },
});
