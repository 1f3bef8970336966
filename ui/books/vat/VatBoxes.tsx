/*
 * Lists the boxes of a VAT return behind a link, hidden at first. VAT_BOXES drives the rows: it
 * says which figure to read, whether to show whole pounds, and which list and which amount lie
 * behind a box. Tapping a row that has lines puts its number in `open`, and Lines then draws them
 * underneath.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import type { VatBoxes as Boxes, VatDraft, VatLine } from '@/lib/books/vat/returns';
import { VAT_BOXES, wholePounds } from '@/lib/books/vat/vatWords';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RowsBox } from '@/ui/kit/ListBox';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { Mono, Small, Text } from '@/ui/kit/text';

type Props = {
  boxes: Boxes;
  /** What is behind the boxes; absent for a return that has gone. */
  lines?: Pick<VatDraft, 'sales' | 'purchases'>;
  /** The first day of the return's period. */
  start: string;
};

/** The nine boxes of a return. Those that are made of sales or purchases open to show them. */
export function VatBoxes({ boxes, lines, start }: Props) {
  const [shown, show] = useState(false);
  // One box at a time, so opening box 4 closes box 1. It outlives hiding the list: a box left open
  // is open again when the list is shown.
  const [open, setOpen] = useState<number>();
  return (
    <>
      <LinkLine
        title={shown ? 'Hide the nine boxes' : 'See the nine boxes ›'}
        open={shown}
        onPress={() => show(!shown)}
      />
      {shown && (
        <ListCard>
          {VAT_BOXES.map(({ box, key, label, from, whole }) => {
            // Empty where the box has no source list, and for each box when `lines` is absent.
            const behind = (from && lines?.[from.list]) ?? [];
            const isOpen = box === open;
            // False when nothing lies behind, and spreading false gives Row no extra props, so it
            // gets no press handler. When it is truthy `behind` has lines, which takes a `from`;
            // that is why `from!` below holds.
            const opens = behind.length > 0 && {
              open: isOpen,
              onPress: () => setOpen(isOpen ? undefined : box),
            };
            return (
              <View key={box}>
                <Row
                  icon={<Mono style={styles.number}>{box}</Mono>}
                  title={
                    <Text style={styles.label}>{opens ? `${label}\u00a0\u00a0${isOpen ? '▾' : '›'}` : label}</Text>
                  }
                  value={whole ? wholePounds(boxes[key]) : fmtMoney(boxes[key])}
                  {...opens}
                />
                {opens && isOpen && <Lines lines={behind} sum={from!.sum} start={start} />}
              </View>
            );
          })}
        </ListCard>
      )}
    </>
  );
}

/**
 * `sum` names the field to show of each line, so one list can serve a box of VAT and a box of net
 * amounts. `start` marks lines from before the period by comparing text, which works for
 * year-first dates: "2024-03-31" < "2024-04-01". Row ids join kind and id, so that a receipt and a
 * bill with the same id stay apart.
 */
type LinesProps = { lines: readonly VatLine[]; sum: 'vat' | 'net'; start: string };

/** A busy quarter has hundreds. */
const Lines = ({ lines, sum, start }: LinesProps) => (
  <View style={styles.lines}>
    <RowsBox rows={lines.map((line) => ({ ...line, id: `${line.kind} ${line.id}` }))}>
      {({ date, who, [sum]: amount }) => (
        <View style={styles.line}>
          <View style={styles.who}>
            <Text numberOfLines={1} style={styles.paper}>{`${dayWords(date)} · ${who}`}</Text>
            {date < start && <Small>Put in or changed since</Small>}
          </View>
          <Text style={styles.amount}>{fmtMoney(amount)}</Text>
        </View>
      )}
    </RowsBox>
  </View>
);

const styles = StyleSheet.create({
  number: { minWidth: 14 },
  label: { fontSize: 16 },
  lines: { paddingHorizontal: 12, paddingBottom: 12 },
  line: { flexDirection: 'row', gap: 10, paddingVertical: 8, paddingHorizontal: 12 },
  who: { flex: 1 },
  paper: { fontSize: 14 },
  amount: { fontSize: 14, fontWeight: '700' },
});
