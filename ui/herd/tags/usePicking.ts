import { router, useFocusEffect } from 'expo-router';
import { useCallback, useDeferredValue, useMemo, useRef, useState } from 'react';
import { tagKey } from '@/lib/base/compareTags';
import { choose, tell } from '@/lib/device/dialogs';
import { fitting, isFiltered, isHere, NO_FILTERS } from '@/lib/herd/register/register';
import { describeScan } from '@/lib/herd/tags/passports';
import {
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
import { usePassportPhoto } from './usePassportPhoto';
import { usePicks } from './usePicks';
import { useManyScanned } from './useScanned';
import type { Box } from './WandBox';

export type Picking = {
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
};

/** What a picker of animals does: what the wand, the box and the camera read is looked for, picked and spoken of. */
export function usePicking({ animals, chosen, onChange, onNotOnFarm, coming, inBox = '', onInBox }: Picking) {
  const [way, setWay] = useState<'wand' | 'typing' | null>(inBox ? 'typing' : null);
  const [text, setText] = useState(inBox);
  /** What the box begins with: it keeps its own text, so only a new one can be given another. */
  const [start, setStart] = useState({ box: 0, text: inBox });
  /** What was said last, and the tags that were added by that. */
  const [said, setSaid] = useState<{ line: string; added?: readonly string[] }>({ line: '' });
  const [field] = useState(() => `picker-${Math.random().toString(36).slice(2)}`);
  const box = useRef<Box>(null);
  const change = usePicks(chosen, onChange);

  const lists = useLists({ animals, chosen }, text);
  const wand = way === 'wand';
  // One that was added may have been left out since.
  const line = coming && said.added?.some((tag) => !coming.has(tagKey(tag))) ? '' : said.line;
  const picking = { arriving: !!coming, adding: !!onNotOnFarm };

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
  const tapAll = () =>
    change((ids) => lists.showing.forEach(({ id }) => (lists.allPicked ? ids.delete(id) : ids.add(id))));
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

  return {
    way,
    takeWay,
    line,
    /** Which tag box it is: another begins anew. */
    boxNo: start.box,
    tagBox: { box, defaultValue: start.text, onSearch: search, onTags: takeRead, onOdd: takeOdd },
    readyWand,
    readPassports,
    /** A photo of passports is being read. */
    reading: photo.reading,
    ...lists,
    tap,
    tapAll,
  };
}

/**
 * The picked animals, and those that fit what is typed and filtered by. One that a list took off is found by its tag alone,
 * and never picked with others: a farm may have years of them.
 */
function useLists({ animals, chosen }: Pick<Picking, 'animals' | 'chosen'>, text: string) {
  const [filters, setFilters] = useState(NO_FILTERS);
  const picked = useMemo(() => animals.filter(({ id }) => chosen.has(id)), [animals, chosen]);
  const here = useMemo(() => animals.filter(isHere), [animals]);
  // The wand types a whole tag in a blink: the lists needn't be drawn at each of its keys.
  const wanted = useDeferredValue(text);
  const showing = useMemo(() => searched(fitting(here, { filters }), wanted), [here, filters, wanted]);
  const typed = !!wanted.trim();
  const looking = isFiltered(filters) || typed;
  const matches = useMemo(() => {
    const gone = typed
      ? searched(
          animals.filter((animal) => !isHere(animal)),
          wanted,
        )
      : [];
    return looking ? [...showing, ...gone].filter(({ id }) => !chosen.has(id)) : [];
  }, [animals, chosen, looking, showing, typed, wanted]);
  const allPicked = showing.length > 0 && showing.every(({ id }) => chosen.has(id));
  return { filters, setFilters, looking, here, showing, picked, matches, allPicked };
}
