import { useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { factsOf } from '@/lib/land/field/fieldPage';
import { factsLines } from '@/lib/land/lookUps/facts';
import { Card } from '@/ui/kit/Card';
import { Body, Label, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useAsked } from '@/ui/useAsked';

/** What government maps say of a field, where they say anything. */
export function FieldFacts({ id }: { id: string }) {
  const { answer } = useAsked(useCallback(() => factsOf(id), [id]));
  const lines = factsLines(answer);
  return (
    lines.length > 0 && (
      <View style={styles.block}>
        <Label>On this field</Label>
        <Card style={styles.card}>
          {lines.map(({ text, source }, i) => (
            <View key={i}>
              <Body style={styles.fact}>{text}</Body>
              <Small>{source}</Small>
            </View>
          ))}
        </Card>
        <Small>
          From government maps, not a survey. Check before a scheme application or anything the rules hang on.
        </Small>
      </View>
    )
  );
}

const styles = StyleSheet.create({
  block: { gap: 8, marginBottom: 18 },
  card: { gap: 10 },
  fact: { fontWeight: '700', color: colors.ink },
});
