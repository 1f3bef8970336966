import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { title: string; hint?: string; children: ReactNode };

/** One thing that only the farmer knows. */
export const AnswerCard = ({ title, hint, children }: Props) => (
  <Card role="group" aria-label={title}>
    <View style={styles.head}>
      <Heading>{title}</Heading>
      {!!hint && <Body style={styles.hint}>{hint}</Body>}
    </View>
    {children}
  </Card>
);

const styles = StyleSheet.create({ head: { gap: 4, marginBottom: 12 }, hint: { color: colors.flint } });
