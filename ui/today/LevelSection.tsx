import { StyleSheet } from 'react-native';
import type { AttentionItem, Level } from '@/lib/today/rows';
import { Card } from '@/ui/kit/Card';
import { Control } from '@/ui/kit/Control';
import { LEVEL } from '@/ui/kit/IconDisc';
import { Text } from '@/ui/kit/text';
import { touch } from '@/ui/theme';
import { AttentionRow } from './AttentionRow';

type Props = { level: Level; title: string; rows: AttentionItem[]; folded: boolean; onFold: () => void };

/** What needs the farmer at one level, under a head that folds it away. */
export function LevelSection({ level, title, rows, folded, onFold }: Props) {
  const { ink, tint } = LEVEL[level];
  return (
    <Card style={styles.card}>
      <Control
        open={!folded}
        label={`${title}, ${rows.length}. ${folded ? 'Open' : 'Fold away'}`}
        onPress={onFold}
        style={[styles.head, { backgroundColor: tint }]}
      >
        <Text aria-hidden style={[styles.title, { color: ink }]}>{`${title} (${rows.length})`}</Text>
        <Text aria-hidden style={[styles.sign, { color: ink }]}>
          {folded ? '⌄' : '⌃'}
        </Text>
      </Control>
      {!folded && rows.map((row, i) => <AttentionRow key={i} row={row} />)}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: touch.min,
    paddingVertical: 8,
    paddingHorizontal: 16,
  },
  title: { flex: 1, fontWeight: '800', fontSize: 16 },
  sign: { fontWeight: '800', fontSize: 20 },
});
