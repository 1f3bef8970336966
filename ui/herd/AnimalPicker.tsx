import { router, useFocusEffect } from 'expo-router';
import { useCallback, useDeferredValue, useMemo, useRef, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { tagKey } from '@/lib/base/compareTags';
import { choose, tell } from '@/lib/device/dialogs';
import { breedsOf, fitting, groupsFor, isFiltered, NO_FILTERS } from '@/lib/herd/register/register';
import { describeScan } from '@/lib/herd/tags/passports';
import {
  isGood,
  matchTags,
  notWhole,
  oddLine,
  scansLine,
  searched,
  WAND_READY,
  wandLine,
  type TagsMatched,
} from '@/lib/herd/tags/picking';
import { tagsTyped } from '@/lib/herd/tags/wand';
import type { PassportDetails } from '@/lib/link/papers/readings';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { FilterChips } from '@/ui/herd/register/FilterChips';
import { PickerLists } from '@/ui/herd/tags/PickerLists';
import { usePassportPhoto } from '@/ui/herd/tags/usePassportPhoto';
import { usePicks } from '@/ui/herd/tags/usePicks';
import { useManyScanned } from '@/ui/herd/tags/useScanned';
import { WandBox, type Box } from '@/ui/herd/tags/WandBox';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Control } from '@/ui/kit/Control';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { NoRows } from '@/ui/kit/NoRows';
import { Body, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

type Props = {
  /** The animals on offer. */
  animals: readonly AnimalRecord[];
  /** The ids of the picked ones. */
  chosen: ReadonlySet<string>;
  /** Gets a new set after every change. */
  onChange: (chosen: Set<string>) => void;
  /** Gets the tags that were read and that none of the animals carries, and from a photo what their passports say. */
  onNotOnFarm?: (tags: string[], details?: PassportDetails[]) => void;
  /** The tags of those that are coming onto the farm, as tags are compared: every tag that is read is a new one. */
  coming?: ReadonlySet<string>;
  /** What stands in the tag box, for a wizard that mustn't lose a part of a tag: it stays until it was made whole or cleared. */
  inBox?: string;
  onInBox?: (text: string) => void;
  /** The wizard's own button. */
  action?: ReactNode;
  /** Nobody need be picked to go on. */
  optional?: boolean;
  /** Drawn under a picked animal's row. */
  renderPicked?: (animal: AnimalRecord) => ReactNode;
  /** Offers to read cattle passports, where the region has them. */
  passports?: boolean;
  /** Offers filters, and to pick all that they leave. */
  bulk?: boolean;
  /** Where the animals were read from: until that is done there is nothing to pick from, and it's said why. */
  records?: Records<unknown>;
};

/** Picks the animals that a record is about: by the wand, by a part of the tag or by their passports. */
export const AnimalPicker = ({ records, ...picker }: Props) =>
  !records || picker.animals.length ? (
    <Picker {...picker} />
  ) : (
    <NoRows records={records}>
      <Picker {...picker} />
    </NoRows>
  );

function Picker({
  animals,
  chosen,
  onChange,
  onNotOnFarm,
  coming,
  inBox = '',
  onInBox,
  action,
  optional = false,
  renderPicked,
  passports: offered = true,
  bulk = true,
}: Omit<Props, 'records'>) {
  const [way, setWay] = useState<'wand' | 'typing' | null>(inBox ? 'typing' : null);
  const [text, setText] = useState(inBox);
  /** What the box begins with: it keeps its own text, so only a new one can be given another. */
  const [start, setStart] = useState({ box: 0, text: inBox });
  const [filters, setFilters] = useState(NO_FILTERS);
  const [filtering, setFiltering] = useState(false);
  /** What was said last, and the tags that were added by that. */
  const [said, setSaid] = useState<{ line: string; added?: readonly string[] }>({ line: '' });
  const [field] = useState(() => `picker-${Math.random().toString(36).slice(2)}`);
  const box = useRef<Box>(null);
  const change = usePicks(chosen, onChange);
  const passports = usePack().features.passports && offered;

  const picked = useMemo(() => animals.filter(({ id }) => chosen.has(id)), [animals, chosen]);
  // The wand types a whole tag in a blink: the lists needn't be drawn at each of its keys.
  const wanted = useDeferredValue(text);
  const showing = useMemo(() => searched(fitting(animals, { filters }), wanted), [animals, filters, wanted]);
  const filtered = isFiltered(filters);
  const looking = filtered || !!wanted.trim();
  const matches = useMemo(
    () => (looking ? showing.filter(({ id }) => !chosen.has(id)) : []),
    [looking, showing, chosen],
  );
  const wand = way === 'wand';
  const arriving = !!coming;
  // One that was added may have been left out since.
  const line = coming && said.added?.some((tag) => !coming.has(tagKey(tag))) ? '' : said.line;
  const picking = { arriving, adding: !!onNotOnFarm };

  useFocusEffect(
    useCallback(() => {
      if (!wand) return;
      // A phone on its way back from another screen drops the first.
      const tries = [150, 500].map((ms) => setTimeout(() => box.current?.focus(), ms));
      return () => tries.forEach(clearTimeout);
    }, [wand]),
  );

  const take = (tags: readonly string[]) => {
    const matched = matchTags(animals, tags);
    const { found, missing } = matched;
    if (found.length) change((ids) => found.forEach(({ id }) => ids.add(id)));
    if (missing.length) onNotOnFarm?.(missing);
    return matched;
  };
  const takeAndSay = (tags: readonly string[], lineOf: (matched: TagsMatched) => string) => {
    const matched = take(tags);
    setSaid({ line: lineOf(matched), added: matched.missing });
  };
  useManyScanned(field, ({ tags, unread }) => takeAndSay(tags, (matched) => scansLine(matched, unread, picking)));

  const photo = usePassportPhoto(animals, async (scan) => {
    if (scan.matched.length) change((ids) => scan.matched.forEach(({ id }) => ids.add(id)));
    if (scan.notOnFarm.length) onNotOnFarm?.(scan.notOnFarm, scan.newDetails);
    await tell(scan.error ? "Couldn't read those" : 'Read the passports', describeScan(scan));
  });

  const tap = useCallback(
    (id: string) => {
      change((ids) => ids.delete(id) || ids.add(id));
      if (wand) box.current?.focus(); // in a browser the row has taken the focus, and the next read with it
    },
    [change, wand],
  );
  const search = (typed: string) => {
    setText(typed);
    onInBox?.(typed);
    setSaid((was) => (was.line === notWhole(text) ? { line: '' } : was));
  };
  const putBack = (typed: string) => {
    search(typed);
    setStart(({ box }) => ({ box: box + 1, text: typed }));
  };
  const takeWay = (next: typeof way) => {
    const tags = onInBox ? tagsTyped(text) : [];
    if (tags.length) take(tags);
    putBack(onInBox && !tags.length ? text : ''); // the next way's box is a new one
    setWay(next);
    setSaid({ line: next === 'wand' ? WAND_READY : '' });
  };
  const takeRead = (tags: string[], typed: string) => {
    takeAndSay(tags, (matched) => wandLine(matched, picking));
    if (onInBox && typed) putBack(typed);
  };
  const takeOdd = (odd: string) => {
    const isTyped = onInBox && !wand;
    if (isTyped) putBack(odd);
    setSaid({ line: isTyped ? notWhole(odd) : oddLine(odd) });
  };
  const readyWand = () => {
    box.current?.focus();
    setSaid({ line: WAND_READY });
  };
  const readPassports = async () => {
    const how = await choose('The passport', '', [
      'Scan the barcode',
      'Photograph it',
      { label: 'Cancel', style: 'cancel' },
    ]);
    if (how === 'Scan the barcode') router.push({ pathname: '/scan-many', params: { field } });
    if (how === 'Photograph it') await photo.take();
  };

  // The next step would leave the photo unread.
  const onwards = action && photo.reading ? <BigButton disabled title="Reading the photo…" variant="ghost" /> : action;

  if (!way) {
    return (
      <View style={styles.parts}>
        <BigButton title="Use the EID wand" onPress={() => takeWay('wand')} />
        <BigButton
          title={passports ? 'Type the number or scan the passport' : 'Type the tag number'}
          variant="ghost"
          onPress={() => takeWay('typing')}
        />
        {picked.length > 0 && <Body>{picked.length} picked</Body>}
        {(picked.length > 0 || arriving || optional) && onwards}
      </View>
    );
  }

  const allPicked = !matches.length && showing.length > 0;
  const count = [
    !arriving && `${picked.length} picked`,
    looking && showing.length < animals.length && `showing ${showing.length} of ${animals.length}`,
  ].filter(Boolean);
  const hint = looking
    ? 'Nothing matches that.'
    : !animals.length
      ? 'No animals on farm yet.'
      : wand
        ? 'Read each tag and it’s picked.'
        : `Type the last few numbers${passports ? ', or scan the passport' : ''}.`;
  return (
    <View style={styles.parts}>
      <LinkLine
        title={wand ? 'Using the wand · change' : 'Typing or scanning · change'}
        onPress={() => takeWay(null)}
      />
      {passports && !wand && (
        <BigButton
          title={photo.reading ? 'Reading…' : 'Scan or photograph the passport'}
          disabled={photo.reading || (!animals.length && !onNotOnFarm)}
          onPress={readPassports}
        />
      )}
      <View style={styles.boxLine}>
        <WandBox
          key={start.box}
          box={box}
          defaultValue={start.text}
          autoFocus={!!start.text}
          aria-label={wand ? 'Read the tags with the wand' : 'Type the tag number'}
          placeholder={wand ? 'Read the tags with the wand' : arriving ? 'Type a tag — UK…' : 'Type the tag number'}
          // A new tag is typed whole, with its letters.
          keyboardType={arriving && !wand ? 'default' : 'number-pad'}
          style={styles.box}
          onSearch={search}
          onTags={takeRead}
          onOdd={takeOdd}
        />
        {wand && (
          <Control label="Ready the wand again" onPress={readyWand} style={styles.wand}>
            <Icon name="wand" size={22} />
            <Text aria-hidden style={styles.word}>
              Wand
            </Text>
          </Control>
        )}
      </View>
      <Live>{line ? <Body style={[styles.line, isGood(line) && styles.good]}>{line}</Body> : null}</Live>
      {bulk && !wand && (
        <BigButton
          title={filtering ? 'Hide filters' : filtered ? 'Filters on' : 'Filters'}
          variant={filtered ? 'primary' : 'ghost'}
          aria-expanded={filtering}
          onPress={() => setFiltering(!filtering)}
        />
      )}
      {bulk && filtering && (
        <FilterChips groups={groupsFor(animals)} breeds={breedsOf(animals)} filters={filters} onFilter={setFilters} />
      )}
      {bulk && looking && (
        <BigButton
          title={allPicked ? `Clear these ${showing.length}` : `Select all ${showing.length} showing`}
          variant="ghost"
          disabled={!showing.length}
          onPress={() => change((ids) => showing.forEach(({ id }) => (allPicked ? ids.delete(id) : ids.add(id))))}
        />
      )}
      {count.length > 0 && <Body>{count.join(' · ')}</Body>}
      {onwards}
      <PickerLists
        picked={picked}
        matches={matches}
        hint={arriving ? '' : hint}
        renderPicked={renderPicked}
        onPress={tap}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  parts: { gap: 12 },
  boxLine: { flexDirection: 'row', gap: 10 },
  box: { flex: 1, minWidth: 0, paddingHorizontal: 12, fontSize: 16 },
  line: { fontWeight: '700', color: colors.twine },
  good: { color: colors.pasture },
  wand: {
    minWidth: 64,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 4,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  word: { fontWeight: '800', fontSize: 13 },
});
