import { withoutCollector } from '@/lib/records/fallenStock';
import { fallenStock } from '@/lib/store/herd/reports';
import { Card } from '@/ui/kit/Card';
import { NoRows } from '@/ui/kit/NoRows';
import { Screen } from '@/ui/kit/Screen';
import { Heading, Hint } from '@/ui/kit/text';
import { CollectorForm } from '@/ui/records/CollectorForm';
import { useRecords } from '@/ui/useRecords';

/** The document that a fallen-stock collector leaves for a dead animal. */
export default function NewDisposal() {
  const deaths = useRecords(fallenStock);
  const waiting = withoutCollector(deaths.data ?? []);
  return (
    <Screen>
      {waiting.length ? (
        <CollectorForm waiting={waiting} />
      ) : (
        <NoRows records={deaths}>
          <Card lifted>
            <Heading>Every carcass has its paperwork.</Heading>
            <Hint>Nothing waiting on a collector's document.</Hint>
          </Card>
        </NoRows>
      )}
    </Screen>
  );
}
