import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { collationReader, range, RANGES, type Collation, type RangeKey } from '@/lib/health/collation';
import { printDoc, sharePdf, stamped } from '@/lib/link/documents';
import { collationHtml } from '@/lib/records/collationPage';
import type { MedicineUse } from '@/lib/store/health/medicines';
import { MedicineUseCard } from '@/ui/health/MedicineUseCard';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { NoRows } from '@/ui/kit/NoRows';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Hint } from '@/ui/kit/text';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

/** Adds up the antibiotics used, for the vet's annual review. */
export default function AntibioticCollation() {
  const [key, setKey] = useState<RangeKey>('twelve');
  const [read] = useState(collationReader);
  const records = useRecords(read, key);
  return (
    <Screen>
      <Body>
        Every antibiotic you've used, added up for your vet to go through at the annual review. It comes straight off
        your treatments — nothing to type.
      </Body>
      <Chips options={RANGES.map((each) => range(each))} value={key} onChange={setKey} />
      {records.data?.uses.length ? (
        <Uses collation={records.data} />
      ) : (
        <NoRows records={records}>No treatments recorded in these dates.</NoRows>
      )}
    </Screen>
  );
}

function Uses({ collation: { from, to, uses, marks } }: { collation: Collation }) {
  const { busy, make } = useMaking("Couldn't make it");
  const marked = (mark: boolean | null) => uses.filter((use) => marks.get(use.key) === mark);
  const ready = uses.some((use) => use.antibiotic);
  const page = () => collationHtml(uses, from, to);
  return (
    <View style={styles.uses}>
      <Group title="Which of these are antibiotics?" why="You only get asked once for each one." uses={marked(null)} />
      <Group title="Antibiotics — goes to the vet" uses={marked(true)} />
      <Group title="Not antibiotics — left off" uses={marked(false)} />
      <Pair>
        <BigButton
          half
          variant="ghost"
          title="View"
          disabled={!!busy}
          onPress={() => make('view', () => printDoc(page()))}
        />
        <BigButton
          half
          variant={ready ? 'primary' : 'ghost'}
          title={busy ? 'Making it…' : 'Send to the vet'}
          disabled={!ready || !!busy}
          onPress={() => make('send', () => sharePdf(page(), stamped('Antibiotic Collation')))}
        />
      </Pair>
      {!ready && <Hint>Mark at least one antibiotic above and it's ready to send.</Hint>}
    </View>
  );
}

const Group = ({ title, why, uses }: { title: string; why?: string; uses: readonly MedicineUse[] }) =>
  uses.length > 0 && (
    <>
      <View style={styles.head}>
        <Heading>{title}</Heading>
        {why && <Body>{why}</Body>}
      </View>
      {uses.map((use) => (
        <MedicineUseCard key={use.key} use={use} />
      ))}
    </>
  );

const styles = StyleSheet.create({ uses: { gap: 12, marginTop: 6 }, head: { marginTop: 8 } });
