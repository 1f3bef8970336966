import { Redirect, router, useLocalSearchParams } from 'expo-router';
import { useMemo } from 'react';
import { fmtCount } from '@/lib/base/format';
import { recordEntries, type RecordEntry } from '@/lib/records/entries';
import { INPUT_RECORD_FIRST, isInputKind, RECORD_LABEL, type RecordKind } from '@/lib/records/kinds';
import { buildRecord } from '@/lib/records/pages';
import { countsSheep } from '@/lib/store/herd/flock';
import { openAnimal } from '@/ui/herd/herdLook';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { Missing } from '@/ui/kit/Loaded';
import { Body, Hint, Slab } from '@/ui/kit/text';
import { PrintButtons } from '@/ui/records/PrintButtons';
import { RecordTable, type RecordRow } from '@/ui/records/RecordTable';
import { TablePage } from '@/ui/records/TablePage';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

const FIRST = {
  purchase: 'Medicine',
  disposal: 'Medicine',
  visitors: 'Visitor',
  tickets: 'Supplier',
  register: 'Ear tag',
  administration: 'Animal — medicine',
  fallen: 'Animal',
} as const;

const READING = 'Reading your records…';
const NOTHING = 'Nothing recorded yet.';
const inAmber = (scheme: string) =>
  `Anything in amber is a column ${scheme} asks for that Tavrel hasn't got. It prints as a dash so you can see it before an assessor does — nothing is invented to fill a gap.`;

export default function RecordView() {
  const { kind } = useLocalSearchParams<{ kind?: string }>();
  if (isKind(kind)) return <OneRecord kind={kind} />;
  return kind ? <Redirect href="/records" /> : <NoRecord />;
}

const isKind = (kind?: string): kind is RecordKind => !!kind && Object.hasOwn(RECORD_LABEL, kind);

/** Tells on a farm that counts sheep what the record of fallen stock can't have. */
function NotCounted() {
  const { data: counting } = useRecords(countsSheep);
  return counting && <Hint>Sheep that you count by head aren't in it: keep the collector's paper for them.</Hint>;
}

/** An assurance record as the assessor will see it. */
function OneRecord({ kind }: { kind: RecordKind }) {
  const records = useRecords(recordEntries, kind);
  const { assurance } = usePack().livestock;
  const { data: entries, coming, failed } = records;
  const rows = useMemo(() => entries?.map((entry, i) => rowOf(kind, entry, i)), [kind, entries]);
  const gaps = useMemo(() => entries?.reduce((sum, entry) => sum + entry.gaps, 0) ?? 0, [entries]);
  const isInput = isInputKind(kind);
  return (
    <TablePage>
      <Slab role="heading">{RECORD_LABEL[kind]}</Slab>
      {entries ? (
        <Body>{entries.length ? countWords(entries.length, gaps) : !coming && NOTHING}</Body>
      ) : (
        !failed && <Body>{READING}</Body>
      )}
      <PrintButtons name={`record-${kind}`} failed="Couldn't make the record" page={() => buildRecord(kind)} />
      {isInput && (
        <BigButton
          variant="ghost"
          title="Add one by hand"
          onPress={() => router.push(`/new/crop-input?kind=${kind}`)}
        />
      )}
      {!rows ? (
        failed && <Missing {...records} />
      ) : coming && !rows.length ? (
        <Coming when={coming} />
      ) : (
        <RecordTable
          firstLabel={isInput ? INPUT_RECORD_FIRST(kind) : FIRST[kind]}
          columns={entries?.[0]?.fields().map(({ label }) => label) ?? []}
          rows={rows}
          empty={NOTHING}
        />
      )}
      {isInput && !!rows?.length && (
        <Hint>
          Tap one to fill in a gap or put it right. Photograph or forward the bill and these fill themselves in.
        </Hint>
      )}
      {kind === 'fallen' && !!rows?.length && <Hint>Not dead after all? Tap it, and take that back on its page.</Hint>}
      {kind === 'fallen' && <NotCounted />}
      {gaps > 0 && <Hint>{inAmber(assurance.name)}</Hint>}
    </TablePage>
  );
}

/** Opened by a link that names no record. */
const NoRecord = () => (
  <TablePage>
    <Slab role="heading">Record</Slab>
    <Body>{READING}</Body>
    <PrintButtons name="" failed="" disabled page={() => ''} />
  </TablePage>
);

function rowOf(kind: RecordKind, { id, title, fields, animalId }: RecordEntry, index: number): RecordRow {
  const row = { key: String(index), first: title, cells: fields };
  if (isInputKind(kind))
    return { ...row, onPress: () => router.push(`/new/crop-input?edit=${encodeURIComponent(id)}`) };
  return animalId ? { ...row, onPress: () => openAnimal(animalId) } : row;
}

const countWords = (entries: number, gaps: number) =>
  [fmtCount(entries, 'entry', 'entries'), gaps > 0 && `${fmtCount(gaps, 'thing')} still to fill in`]
    .filter(Boolean)
    .join(' · ');
