import { router } from 'expo-router';
import { Pressable, StyleSheet, View } from 'react-native';
import { dayAndYear } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import { cowLine, rowWords } from '@/lib/herd/register/animalPage';
import { removeBreeding, type BreedingEvent } from '@/lib/store/herd/breeding';
import type { CowStatus } from '@/lib/store/herd/cowStatus';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';

type Props = { status: CowStatus; records: readonly BreedingEvent[] };

const SHOWN = 6;

/** How a cow stands, and the latest of her breeding records. A long press takes one away. */
export function BreedingCard({ status, records }: Props) {
  const remove = async (record: BreedingEvent) => {
    const words = `${dayAndYear(record.happenedOn)}: ${rowWords(record)}`;
    if (await isSure('Remove this?', words, 'Remove')) await takeOut(() => removeBreeding(record.id));
  };
  return (
    <Card style={styles.card}>
      <Heading>Breeding</Heading>
      <Body style={styles.status}>{cowLine(status)}</Body>
      {records.length > 0 && (
        <View>
          {records.slice(0, SHOWN).map((record) => (
            <Pressable
              key={record.id}
              role="button"
              accessibilityHint="Press and hold to remove it"
              onLongPress={() => remove(record)}
              style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            >
              <Body>{`${dayAndYear(record.happenedOn)} · ${rowWords(record)}`}</Body>
            </Pressable>
          ))}
        </View>
      )}
      <BigButton
        title="Record breeding for her"
        variant="ghost"
        onPress={() => router.push({ pathname: '/new/breeding', params: { animal: status.animal.id } })}
      />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  status: { fontWeight: '700', color: colors.ink },
  row: { minHeight: touch.min, justifyContent: 'center', borderTopWidth: 1, borderTopColor: colors.track },
  pressed: { opacity: 0.6 },
});
