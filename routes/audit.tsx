import { StyleSheet } from 'react-native';
import { auditReadiness } from '@/lib/store/health/audit';
import { Icon } from '@/ui/icons';
import { Card } from '@/ui/kit/Card';
import { NoRows } from '@/ui/kit/NoRows';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { BigNumber, Body, Heading, Hint } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** How ready the farm's records are for an assurance inspection. */
export default function Audit() {
  const records = useRecords(auditReadiness);
  const { recordsTitle } = usePack().livestock.assurance;
  // Records that are still on their way would show as missing.
  const { score, checks = [] } = (!records.coming && records.data) || {};
  return (
    <Screen
      tabIndex={0} // there is nothing to press, and the arrow keys need a place to be
      style={styles.page}
    >
      <Card lifted style={styles.head}>
        <Heading>Audit readiness</Heading>
        <BigNumber style={[styles.score, score !== undefined && score < 60 && styles.low]}>
          {score === undefined ? '—' : `${score}%`}
        </BigNumber>
        <Body style={styles.verdict}>
          {score === 100 ? 'The assessor can come tomorrow.' : 'Gaps named below — fix them before they find them.'}
        </Body>
      </Card>
      <NoRows records={records}>
        {checks.map(({ label, ok, detail }) => (
          <Row
            card
            key={label}
            icon={<Icon name={ok ? 'tag' : 'calendar'} size={24} color={ok ? colors.pasture : colors.twine} />}
            title={label}
            sub={ok && detail}
            warning={!ok && detail}
          />
        ))}
      </NoRows>
      <Hint>
        Checks run against your own records, live. To print or send any of them — feed and fuel tickets included — go to{' '}
        {recordsTitle}.
      </Hint>
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  head: { alignItems: 'center', gap: 6 },
  score: { fontSize: 56, lineHeight: 62 },
  low: { color: colors.twine },
  verdict: { textAlign: 'center', color: colors.flint },
});
