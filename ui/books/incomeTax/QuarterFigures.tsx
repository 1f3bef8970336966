import { StyleSheet } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import type { ItsaQuarter } from '@/lib/books/incomeTax/itsa';
import { figuresIn, isSent, sentFrom } from '@/lib/books/incomeTax/taxQuarters';
import { Card } from '@/ui/kit/Card';
import { Missing } from '@/ui/kit/Loaded';
import { Body, Label, Slab, Small } from '@/ui/kit/text';
import { LacksNewest } from '../LacksNewest';
import { FigureLines } from './FigureLines';
import { SendButton } from './SendButton';
import type { Draft } from './useQuarter';
import type { Running } from './useRunning';

type Props = {
  quarter: ItsaQuarter;
  /** Absent while it is being worked out. */
  draft?: Draft;
  running: Running;
  today: string;
  onSend: (quarter: ItsaQuarter, draft: Draft) => Promise<unknown>;
};

/** What an update tells HMRC. */
export function QuarterFigures({ quarter, draft, running, today, onSend }: Props) {
  if (!draft)
    return (
      <Card>
        <Missing failed={false} reload={async () => true} />
      </Card>
    );
  const { profit, lines = [], yearEnd, hasNewest } = draft;
  const { start, end } = quarter;
  const from = sentFrom(quarter);
  const canGo = from <= today;
  const goes = isSent(quarter) ? 'Send again with these figures' : 'Send to HMRC';
  return (
    <Card style={styles.card}>
      <Label>{`Profit, ${dayWords(start)} to ${dayWords(end)}`}</Label>
      <Slab>{fmtMoney(profit)}</Slab>
      {!hasNewest && <LacksNewest />}
      <FigureLines lines={figuresIn(draft)} />
      {lines.map(({ label, amount }, i) => (
        <Small key={i}>{`${label}: ${fmtMoney(amount)}`}</Small>
      ))}
      {yearEnd && !lines.length && (
        <Body>
          The last update of the year. Fill in the year-end pack first so your stock and capital allowances go with it.
        </Body>
      )}
      <Small>From 6 April to the end of the quarter, from your books. Sending again replaces what HMRC have.</Small>
      <SendButton
        title={canGo ? goes : `Can be sent from ${dayWords(from)}`}
        name={end}
        variant="primary"
        running={running}
        off={!canGo || running.busy}
        onPress={() => onSend(quarter, draft)}
      />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 10 } });
