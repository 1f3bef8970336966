import { StyleSheet, View } from 'react-native';
import { dayWords, periodWords } from '@/lib/books/dateWords';
import type { ItsaQuarter } from '@/lib/books/incomeTax/itsa';
import { isSent, type ItsaAtHmrc } from '@/lib/books/incomeTax/taxQuarters';
import { Row } from '@/ui/kit/Row';
import { Body, Text } from '@/ui/kit/text';
import type { AtHmrc } from '../useHmrc';
import { QuarterFigures } from './QuarterFigures';
import { useQuarter } from './useQuarter';
import type { Running } from './useRunning';

type Props = {
  quarters: readonly ItsaQuarter[];
  hmrc: AtHmrc<ItsaAtHmrc>;
  running: Running;
  today: string;
};

/** The updates that HMRC expects. One at a time opens to show its figures and send them. */
export function Quarters({ quarters, hmrc, running, today }: Props) {
  const { open, toggle, submit } = useQuarter(hmrc, running);
  if (!quarters.length) return <Body>HMRC aren't expecting any updates from you yet.</Body>;
  return quarters.map((quarter) => {
    const { start, end, due, received } = quarter;
    const isOpen = open?.end === end;
    const sent = isSent(quarter);
    return (
      <View key={end} style={styles.quarter}>
        <Row
          card
          title={periodWords(start, end)}
          sub={sent && ['Sent', received && dayWords(received)].filter(Boolean).join(' ')}
          warning={!sent && `Due ${dayWords(due)}`}
          value={
            <Text aria-hidden style={styles.sign}>
              {isOpen ? '–' : '›'}
            </Text>
          }
          open={isOpen}
          onPress={() => void toggle(quarter)}
        />
        {isOpen && (
          <QuarterFigures quarter={quarter} draft={open.draft} running={running} today={today} onSend={submit} />
        )}
      </View>
    );
  });
}

const styles = StyleSheet.create({ quarter: { gap: 8 }, sign: { fontWeight: '700', fontSize: 24 } });
