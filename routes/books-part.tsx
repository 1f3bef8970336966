import { router, Stack, useLocalSearchParams } from 'expo-router';
import { useCallback, useState, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { takeAwayEnterprise } from '@/lib/books/enterprises';
import { partCard, readPart } from '@/lib/books/profitAndLoss';
import { isSure } from '@/lib/device/dialogs';
import type { BooksLine, BooksPart } from '@/lib/money/totals/booksReport';
import { PnlCard } from '@/ui/books/PnlCard';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListCard } from '@/ui/kit/ListCard';
import { NoRows } from '@/ui/kit/NoRows';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Hint, Label } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** The books of one enterprise, or of what was put against none, by category. */
export default function BooksPartScreen() {
  const { name: asked, from, to, label } = useLocalSearchParams();
  const name = typeof asked === 'string' ? asked : '';
  const [opened] = useState(() => new Date());
  const read = useCallback(() => readPart(name, { from, to, label }, opened), [name, from, to, label, opened]);
  const records = useRecords(read);
  const { part, period, hasEnterprises = false } = records.data ?? {};

  return (
    <Screen style={styles.page}>
      <Stack.Screen options={{ title: name || 'Whole farm' }} />
      {!part || records.coming ? (
        <NoRows records={records}>Nothing here for these dates.</NoRows>
      ) : (
        <>
          {period?.label ? <Label>{period.label}</Label> : null}
          <PnlCard {...partCard(part, hasEnterprises)} />
          <Sections part={part} hasEnterprises={hasEnterprises} />
          {name !== '' && <LinkLine warns title={`Take away ${name}`} onPress={() => takeAway(name)} />}
        </>
      )}
    </Screen>
  );
}

function Sections({ part, hasEnterprises }: { part: BooksPart; hasEnterprises: boolean }) {
  const { name, income, incomeTotal, costs, overheads, capital } = part;
  if (![income, costs, overheads, capital].some((lines) => lines.length))
    return (
      <Card>
        <Body>
          {name
            ? `Nothing's been put against ${name} yet. When you add a receipt, bill or sale, say it's for ${name}.`
            : 'Nothing here yet.'}
        </Body>
      </Card>
    );
  return (
    <>
      <Lines title="Money in" lines={income} total={incomeTotal}>
        <LinkLine title="Change or delete money in ›" onPress={() => router.push('/new/money-in')} />
      </Lines>
      <Lines
        title={name ? 'Its costs' : hasEnterprises ? 'Costs not put against an enterprise' : 'Costs'}
        lines={costs}
      />
      <Lines title={name ? 'Its running costs' : 'Running the farm'} lines={overheads}>
        {overheads.some(({ key }) => key === 'wages') && (
          <LinkLine
            title="Wages come from Timesheets — change them there ›"
            onPress={() => router.push('/timesheets')}
          />
        )}
      </Lines>
      {capital.length > 0 && (
        <>
          <Heading style={styles.heading}>Bought to keep — not in the profit</Heading>
          <Row
            card
            title="Machines, kit and buildings"
            sub="Your accountant claims these as capital allowances rather than a cost this year."
            value={fmtMoney(sumOf(capital.map(({ amount }) => amount)))}
          />
        </>
      )}
      {!name && hasEnterprises && (
        <Hint>Running costs — fuel, repairs, rent — are here unless you said which enterprise they were for.</Hint>
      )}
    </>
  );
}

type LinesProps = { title: string; lines: readonly BooksLine[]; total?: number; children?: ReactNode };

const Lines = ({ title, lines, total, children }: LinesProps) =>
  lines.length > 0 && (
    <>
      <Heading style={styles.heading}>{title}</Heading>
      <ListCard>
        {lines.map(({ key, label, amount }) => (
          <Row key={key} title={label} value={fmtMoney(amount)} />
        ))}
        {total !== undefined && lines.length > 1 && <Row title="Total" value={fmtMoney(total)} />}
      </ListCard>
      {children}
    </>
  );

async function takeAway(name: string) {
  const message = "Anything put against it goes back to the farm as a whole. Nothing's deleted.";
  if (!(await isSure(`Take away ${name}?`, message, 'Take it away'))) return;
  if (await trySave(() => takeAwayEnterprise(name))) router.back();
}

const styles = StyleSheet.create({ page: { gap: 12 }, heading: { marginTop: 10 } });
