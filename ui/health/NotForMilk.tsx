import { StyleSheet } from 'react-native';
import { forbidsMilk, type TreatmentAnswers } from '@/lib/health/treatment';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Warns where a medicine is forbidden for animals whose milk is sold. */
export function NotForMilk({ answers, isDairy }: { answers: TreatmentAnswers; isDairy: boolean }) {
  const forbidding = forbidsMilk(answers, isDairy);
  return (
    forbidding && (
      <Card style={styles.card}>
        <Body style={styles.title}>Not for cows giving milk for people</Body>
        <Body>
          {`${forbidding} says this isn't authorised for animals producing milk for human consumption. If any of these are milking, speak to your vet before you use it.`}
        </Body>
      </Card>
    )
  );
}

const styles = StyleSheet.create({
  card: { gap: 6, marginBottom: 18, borderColor: colors.twine },
  title: { fontWeight: '700', color: colors.twine },
});
