/*
 * Builds the part of a sorting screen that asks for missing VAT amounts. The stored records come
 * through useRecords, while the answers of this visit are kept beside them in local state, and
 * vatRows makes the rows from both. An answer or an undo goes through trySave first and touches
 * local state only when that succeeds, so a card doesn't show an amount that failed to save.
 */
import { useLocalSearchParams } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { itemKey } from '@/lib/books/sort/refile';
import { vatRows, type VatAnswers } from '@/lib/books/sort/sorting';
import { setLineVat, vatToFill, type SortItem } from '@/lib/store/money/bookChecks';
import { useFew, type Section } from '@/ui/kit/pieces';
import { Body, Heading } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { VatCard } from './VatCard';

/**
 * One shared array, so that the default keeps its identity between renders and the useMemo below
 * doesn't run again while there is no data.
 */
const NONE: SortItem[] = [];

/** Receipts and bills without a VAT amount. One that was answered stays, with a way back, until the farmer leaves. */
export function useMissingVat(): Section {
  const { returnTo } = useLocalSearchParams<{ returnTo?: string }>();
  const records = useRecords(vatToFill, returnTo ?? '');
  const { data: toFill = NONE, reload } = records;
  const [answers, setAnswers] = useState<VatAnswers>({});
  // One draft for the whole list: typing in another card replaces what was begun in the first.
  const [typing, type] = useState<{ key: string; text: string } | null>(null);
  const few = useFew('vat');
  const rows = useMemo(() => vatRows(toFill, answers), [toFill, answers]);
  // Answered rows are still among `rows`, so 5 rows with 2 answers leave 3.
  const left = rows.length - Object.keys(answers).length;
  if (!rows.length) return { records, pieces: [] };

  const answer = async (item: SortItem, vat: number) => {
    if (!(await trySave(() => setLineVat(item.kind, item.id, vat)))) return;
    setAnswers((was) => ({ ...was, [itemKey(item)]: { item, vat } }));
    type(null);
  };
  // Stores null as the amount, reads the records again and only then drops the answer. If the save
  // fails, the answer stays as it was.
  const undo = async (item: SortItem) => {
    if (!(await trySave(() => setLineVat(item.kind, item.id, null)))) return;
    await reload(); // else the row would be gone until its records are read
    setAnswers(({ [itemKey(item)]: _, ...others }) => others);
  };

  const head = () => (
    <View style={styles.head}>
      <Heading>How much VAT?</Heading>
      <Body>
        {left > 0
          ? `${left} with no VAT filled in. Until it is, you can't claim it back, and the VAT return will ask.`
          : 'All answered.'}
      </Body>
    </View>
  );
  const cards = few(rows, (item) => {
    const key = itemKey(item);
    return {
      key: `vat ${key}`,
      draw: () => (
        <VatCard
          item={item}
          vat={answers[key]?.vat}
          typed={typing?.key === key ? typing.text : undefined}
          onType={(text) => type({ key, text })}
          onAnswer={(vat) => answer(item, vat)}
          onUndo={() => undo(item)}
        />
      ),
    };
  });
  return { records, pieces: [{ key: 'vat', draw: head }, ...cards] };
}

const styles = StyleSheet.create({ head: { marginTop: 10 } });
