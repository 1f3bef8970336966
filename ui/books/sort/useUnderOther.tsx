/*
 * Builds the section that moves receipts and bills out of Other. useRefiling holds the suggestions
 * under each item's itemKey, and `picked` holds the chosen enterprises under the same keys.
 * Choices on a card change only this local state; moveItems gets them when the farmer presses
 * save. A card without a suggestion is plain and has no press handler, and one with a suggestion
 * shows its place and unfolds the pickers.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtCount, fmtMoney } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { itemKey } from '@/lib/books/sort/refile';
import { itemsToMove, kindAndDay, moveItems, type Enterprises, type ItemToRefile } from '@/lib/books/sort/sorting';
import { tell } from '@/lib/device/dialogs';
import { outCategory } from '@/lib/money/categories';
import { itemsToRefile } from '@/lib/store/money/bookChecks';
import { BigButton } from '@/ui/kit/BigButton';
import { useFew, type Piece, type Section } from '@/ui/kit/pieces';
import { Body, Heading, Hint } from '@/ui/kit/text';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import { useRecords } from '@/ui/useRecords';
import { SortCard } from './SortCard';
import { useRefiling } from './useRefiling';
import { useSaving } from './useSaving';

const NONE: ItemToRefile[] = [];

type Props = {
  /**
   * Decides whether choosing a category closes the card, and whether the hint speaks of parts of
   * the farm.
   */
  hasEnterprises: boolean;
  /** Other things are left to sort, so that it needn't be said that there is nothing here. */
  quiet: boolean;
};

/** Receipts and bills filed under Other: the assistant says where each belongs, and the farmer checks it. */
export function useUnderOther({ hasEnterprises, quiet }: Props): Section {
  const records = useRecords(itemsToRefile);
  const { data: items = NONE } = records;
  const { suggestions, progress, askTovo, correct, forget } = useRefiling(items);
  const [picked, pick] = useState<Enterprises>({});
  // The key of the one unfolded card; opening another closes it.
  const [open, setOpen] = useState<string | null>(null);
  const { saving, run } = useSaving();
  const few = useFew('other');

  if (!items.length) return { records, pieces: quiet ? [] : [{ key: 'other', draw: () => NOTHING }] };
  // Worked out anew on each render, so the number on the save button and the list that `save`
  // hands over are the same.
  const moving = itemsToMove(items, suggestions);
  const isRead = (item: ItemToRefile) => !!suggestions[itemKey(item)];
  const read = items.filter(isRead);
  // An item without a total adds nothing to the sum, though it still counts in the number shown
  // beside it.
  const pounds = sumOf(items.map(({ total }) => total ?? 0));

  // Works with the suggestions of the render in which save was pressed. `forget` drops those keys,
  // and one that arrives while the save runs stays. A failed save returns early and keeps
  // suggestions and picks for another try.
  const save = async () => {
    if (!(await run(() => moveItems(moving, suggestions, picked)))) return;
    forget(suggestions);
    pick({});
    await tell('Filed', `${moving.length} moved out of Other.`);
  };

  const card = (item: ItemToRefile): Piece => {
    const key = itemKey(item);
    const suggestion = suggestions[key];
    const head = { title: item.supplier, sub: kindAndDay(item), total: item.total };
    if (!suggestion) return { key, draw: () => <SortCard {...head} /> };
    const { category, why, sure } = suggestion;
    // A pick from this visit goes before the enterprise on the item. `??` passes over only null
    // and undefined, so a picked empty string stands and doesn't bring the old enterprise back.
    const enterprise = picked[key] ?? item.enterprise ?? '';
    // The farmer's own choice counts as sure, which takes the "Check this one" wording off the
    // card. Where there are enterprises the card stays open, so that one can be picked as well.
    const choose = (chosen: string) => {
      correct(key, { ...suggestion, category: chosen, sure: true });
      if (!hasEnterprises) setOpen(null);
    };
    const draw = () => (
      <SortCard
        {...head}
        place={[outCategory(category).label, enterprise].filter(Boolean).join(' · ')}
        unsure={!sure}
        why={sure ? why : `Check this one — ${why}`}
        open={open === key}
        onPress={() => setOpen(open === key ? null : key)}
      >
        {open === key && (
          <>
            <CategoryPicker kind="out" label="Put it under" value={category} onChange={choose} />
            <EnterprisePicker value={enterprise} onChange={(name) => pick({ ...picked, [key]: name })} />
          </>
        )}
      </SortCard>
    );
    return { key, draw };
  };

  // The button goes once each item has a suggestion. Pressed again after a partial reading,
  // askTovo takes only the items that still have none.
  const head = () => (
    <View style={styles.head}>
      <Heading>Filed under Other</Heading>
      <Body>
        {`${fmtCount(items.length, 'receipt')} and ${items.length === 1 ? 'bill' : 'bills'}, ${fmtMoney(pounds)}. Tovo reads each photograph again and says where it goes — you check them before anything's saved.`}
      </Body>
      {read.length < items.length && (
        <BigButton
          title={
            progress
              ? `Reading… ${progress.done} of ${progress.of}`
              : read.length
                ? 'Ask Tovo about the rest'
                : 'Let Tovo sort them'
          }
          disabled={!!progress}
          onPress={askTovo}
        />
      )}
    </View>
  );
  // The hint shows as soon as one item has been read, but the save button also needs something to
  // move.
  const foot = () => (
    <View style={styles.foot}>
      {moving.length > 0 && (
        <BigButton
          title={saving ? 'Saving…' : `Save — move ${moving.length} out of Other`}
          disabled={saving}
          onPress={save}
        />
      )}
      <Hint>
        {`Tap any of them to put it somewhere else${hasEnterprises ? ', or against a part of the farm' : ''}. Amber ones are Tovo's best guess — worth a look.`}
      </Hint>
    </View>
  );
  // The last argument of `few` is the position just past the last item with a suggestion: with
  // suggestions at indexes 0 and 4 it is 5, and with none it is -1 + 1 = 0.
  return {
    records,
    pieces: [
      { key: 'other', draw: head },
      ...few(items, card, items.findLastIndex(isRead) + 1),
      ...(read.length ? [{ key: 'save others', draw: foot }] : []),
    ],
  };
}

const NOTHING = (
  <View>
    <Heading>Filed under Other</Heading>
    <Body>Nothing left under Other.</Body>
  </View>
);

const styles = StyleSheet.create({ head: { gap: 10, marginTop: 10 }, foot: { gap: 4 } });
