import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { isEmptyReport, partCard, partLink, partsToShow, type Books } from '@/lib/books/profitAndLoss';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { PnlCard } from './PnlCard';

/** The books of each enterprise and of what belongs to none; each leads to its own page. */
export function PartsOfFarm({ period, report, enterprises }: Books) {
  const hasEnterprises = enterprises.length > 0;
  if (isEmptyReport(report) && !hasEnterprises)
    return (
      <Card>
        <Body>Nothing in these dates yet. Receipts, bills, invoices and money in all land here on their own.</Body>
      </Card>
    );
  const { from, to } = report;
  return (
    <>
      <Heading style={styles.heading}>{hasEnterprises ? 'Each part of the farm' : 'Where it came from'}</Heading>
      {partsToShow(report, enterprises).map((part) => (
        <PnlCard
          compact
          icon={false}
          key={part.name}
          {...partCard(part, hasEnterprises)}
          {...partLink(part)}
          onPress={() =>
            router.push({ pathname: '/books-part', params: { name: part.name, from, to, label: period.label } })
          }
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create({ heading: { marginTop: 10 } });
