import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { Card } from '@/ui/kit/Card';
import { useLargeText } from '@/ui/kit/largeText';
import { Row } from '@/ui/kit/Row';
import { Small, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';

type Props = {
  title: string;
  sub: string;
  total: number | null;
  /** Where it would be filed. */
  place?: string;
  /** Nobody is sure of the place: the farmer had better look. */
  unsure?: boolean;
  why?: string;
  /** Given where a press shows and hides what stands beneath. */
  open?: boolean;
  onPress?: () => void;
  children?: ReactNode;
};

/** A paper to be sorted, and beneath it what the farmer is asked. */
export function SortCard({ title, sub, total, place, unsure, why, open, onPress, children }: Props) {
  const large = useLargeText();
  const head = (
    <>
      <Row title={title} sub={sub} value={total === null ? '—' : fmtMoney(total)} />
      {place && (
        <View style={styles.place}>
          <View style={[styles.pill, unsure && styles.unsure]}>
            <Text style={styles.name}>{place}</Text>
          </View>
          {why ? (
            <Small numberOfLines={open || large ? undefined : 2} style={styles.why}>
              {why}
            </Small>
          ) : null}
        </View>
      )}
    </>
  );
  return (
    <Card style={styles.card}>
      {onPress ? (
        <Pressable
          role="button"
          aria-expanded={open}
          onPress={onPress}
          style={({ pressed }) => pressed && styles.pressed}
        >
          {head}
        </Pressable>
      ) : (
        head
      )}
      {children && <View style={styles.asked}>{children}</View>}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 0, paddingVertical: 4 },
  pressed: { opacity: 0.85 },
  place: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingBottom: 10,
  },
  pill: {
    maxWidth: '100%',
    paddingVertical: 5,
    paddingHorizontal: 10,
    backgroundColor: colors.well,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.chip,
  },
  unsure: { backgroundColor: colors.twineTint, borderColor: colors.twine },
  name: { fontWeight: '700', fontSize: 14.5 },
  why: { flexGrow: 1, flexShrink: 1, flexBasis: 200 },
  asked: { paddingHorizontal: 16, paddingBottom: 10 },
});
