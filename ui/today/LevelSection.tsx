import type { AttentionItem, Level } from '@/lib/today/rows';
import { LEVEL } from '@/ui/kit/IconDisc';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { Heading } from '@/ui/kit/text';
import { AttentionRow } from './AttentionRow';

type Props = { level: Level; title: string; rows: AttentionItem[]; folded: boolean; onFold: () => void };

/** What needs the farmer at one level, under a head that folds it away. */
export function LevelSection({ level, title, rows, folded, onFold }: Props) {
  const { ink, tint } = LEVEL[level];
  return (
    <ListCard>
      <Row
        title={<Heading aria-hidden style={{ color: ink }}>{`${title} (${rows.length})`}</Heading>}
        value={
          <Heading aria-hidden style={{ color: ink }}>
            {folded ? '⌄' : '⌃'}
          </Heading>
        }
        open={!folded}
        label={`${title}, ${rows.length}. ${folded ? 'Open' : 'Fold away'}`}
        onPress={onFold}
        style={{ backgroundColor: tint }}
      />
      {!folded && rows.map((row, i) => <AttentionRow key={i} row={row} />)}
    </ListCard>
  );
}
