import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { printDoc, viewPdf } from '@/lib/link/documents';
import { buildRegister, isUndated, isUntold, type RegisterRow } from '@/lib/records/register';
import { registerHtml } from '@/lib/records/registerPage';
import { openAnimal } from '@/ui/herd/herdLook';
import { Icon } from '@/ui/icons';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Coming } from '@/ui/kit/Coming';
import { NoRows } from '@/ui/kit/NoRows';
import { Body, Heading, Hint, Slab } from '@/ui/kit/text';
import { RecordTable, type RecordRow } from '@/ui/records/RecordTable';
import { TablePage } from '@/ui/records/TablePage';
import { colors } from '@/ui/theme';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

const COLUMNS = ['Born', 'Breed', 'Sex', 'Dam', 'Came on', 'From', 'Went off', 'To'];

const line = (row: RegisterRow): RecordRow => ({
  key: `${row.no}-${row.tag}`,
  first: row.tag || 'No tag',
  onPress: () => openAnimal(row.animalId),
  cells: () => [
    ...[row.dob, row.breed, row.sex, row.dam, row.onDate, row.onFrom].map((value) => ({ value })),
    isUndated(row) ? { value: 'Day not known', warn: true } : { value: row.offDate },
    { value: row.offTo },
    { value: row.reported, warn: isUntold(row) },
  ],
});

/** The register of all cattle that were ever here, for the inspector: on the screen and on paper. */
export default function Register() {
  const records = useRecords(buildRegister);
  const { data: register, coming, failed } = records;
  const { holding, livestock } = usePack();
  const { cattleRegister } = livestock;
  const columns = useMemo(() => [...COLUMNS, `Told ${cattleRegister}`], [cattleRegister]);
  const { busy, make } = useMaking("Couldn't make the register");
  const rows = useMemo(() => register?.rows.map(line) ?? [], [register]);
  const untold = register?.rows.filter(isUntold).length ?? 0;
  const page = () => registerHtml(register!);
  const off = !register || !!coming || !!busy; // an inspector must not be handed half of it

  if ((failed && !register) || (coming && !rows.length))
    return (
      <TablePage>
        <NoRows records={records}>{null}</NoRows>
      </TablePage>
    );
  return (
    <TablePage>
      {coming && <Coming when={coming} />}
      <Card lifted>
        {register ? <Slab>{fmtCount(rows.length, 'entry', 'entries')}</Slab> : <Heading>Reading your records…</Heading>}
        <Hint>Every beast, including the ones that have gone. Keep it 10 years.</Hint>
        {rows.length > 0 && <Hint>Down as gone by mistake? Tap its tag, and take that back on its page.</Hint>}
      </Card>
      {register && !(register.farmName && register.cph) && (
        <Card style={styles.holding}>
          <Icon name="barn" color={colors.twine} />
          <View style={styles.words}>
            <Heading>Add your holding details</Heading>
            <Body>
              {`The register has to carry your name, address and ${holding.label}. Put them in Farm settings and they'll appear at the top.`}
            </Body>
          </View>
        </Card>
      )}
      {untold > 0 && (
        <Card>
          <Heading style={styles.late}>{untold === 1 ? '1 entry is' : `${untold} entries are`} marked NOT YET</Heading>
          <Body>{`Those movements haven't reached ${cattleRegister} yet.`}</Body>
        </Card>
      )}
      <Pair>
        <BigButton
          half
          title={busy ? 'Making it…' : 'Print the register'}
          disabled={off}
          onPress={() => make('print', async () => printDoc(page()))}
        />
        <BigButton
          half
          variant="ghost"
          title="View PDF"
          disabled={off}
          onPress={() => make('view', async () => viewPdf(page(), 'holding-register'))}
        />
      </Pair>
      {register && (
        <RecordTable firstLabel="Ear tag" columns={columns} rows={rows} empty="No animals on the register yet." />
      )}
    </TablePage>
  );
}

const styles = StyleSheet.create({
  holding: { flexDirection: 'row', gap: 14 },
  words: { flex: 1, gap: 4 },
  late: { color: colors.twine },
});
