import { router, Stack } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { beforeText, grownIn, planCrop, readCrops } from '@/lib/land/crops/cropPlan';
import { Coming } from '@/ui/kit/Coming';
import { Empty } from '@/ui/kit/Empty';
import { LinkLine } from '@/ui/kit/LinkLine';
import { NoRows } from '@/ui/kit/NoRows';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Hint, Slab } from '@/ui/kit/text';
import { CropRankingCard } from '@/ui/land/crops/CropRankingCard';
import { PlanSheet } from '@/ui/land/crops/PlanSheet';
import { RecordTable } from '@/ui/records/RecordTable';
import { TablePage } from '@/ui/records/TablePage';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** What goes into each field next, what grew there, and which fields each crop likes best. */
export default function Crops() {
  const records = useRecords(readCrops);
  const { year = 0, fields = [], rankings = [] } = records.data ?? {};
  const [all, setAll] = useState(false);
  const [chosenId, choose] = useState<string | null>(null);
  const chosen = fields.find(({ field }) => field.id === chosenId);

  const listed = useMemo(() => (all ? fields : fields.filter(({ isArable }) => isArable)), [all, fields]);
  const years = useMemo(() => [year - 3, year - 2, year - 1], [year]);
  const table = useMemo(
    () =>
      listed.map((crops) => ({
        key: crops.field.id,
        first: crops.field.name,
        cells: () => years.map((one) => ({ value: grownIn(one, crops) })),
        onPress: () => router.push(`/field?id=${encodeURIComponent(crops.field.id)}`),
      })),
    [listed, years],
  );

  const pick = async (crop: string | null) => {
    const planned = chosen && (await trySave(() => planCrop(chosen.field, year, crop)));
    if (!planned) return;
    choose(null);
    if (planned.result) await tell(...planned.result);
  };

  return (
    <TablePage>
      <Stack.Screen options={{ title: 'Crops' }} />
      {!fields.length ? (
        <NoRows records={records}>
          <Empty icon="wheat">Put your fields on the farm map first, then plan what goes where.</Empty>
        </NoRows>
      ) : (
        <>
          <View>
            <Slab role="heading">Harvest {year}</Slab>
            <Hint>What's going in each field. Tap one to choose.</Hint>
          </View>
          {records.coming && <Coming when={records.coming} />}
          {listed.map((crops) => (
            <Row
              card
              key={crops.field.id}
              title={crops.field.name}
              sub={beforeText(crops)}
              warning={crops.warnings}
              value={crops.entry?.crop ?? <Body style={styles.choose}>Choose</Body>}
              onPress={() => choose(crops.field.id)}
            />
          ))}
          <LinkLine title={all ? 'Only arable fields' : 'Show grass fields too'} onPress={() => setAll(!all)} />
          <Heading>What grew where</Heading>
          <RecordTable firstLabel="Field" columns={years.map(String)} rows={table} empty="–" />
          <Hint>From each field's Sown and Harvested records. Add them on the field.</Hint>
          <Heading>Best fields by crop</Heading>
          {rankings.length ? (
            rankings.map((ranking) => <CropRankingCard key={ranking.crop} ranking={ranking} />)
          ) : (
            <Body>Record a harvest with its yield on a field and this ranks your fields for each crop.</Body>
          )}
        </>
      )}
      {chosen && (
        <PlanSheet key={chosen.field.id} crops={chosen} year={year} onPick={pick} onClose={() => choose(null)} />
      )}
    </TablePage>
  );
}

const styles = StyleSheet.create({ choose: { color: colors.flint } });
