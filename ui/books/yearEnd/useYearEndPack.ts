import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { isSame } from '@/lib/base/same';
import { answersOf, formOf, type PackForm } from '@/lib/books/yearEnd/packForm';
import { isStored, takeIn } from '@/lib/books/yearEnd/packMerge';
import { NoWord, settled } from '@/lib/books/yearEnd/packSending';
import {
  askTovo,
  loadYearEnd,
  packPage,
  readYearEnd,
  saveYearEnd,
  type YearEndRecord,
} from '@/lib/books/yearEnd/yearEndPack';
import { tell, type Words } from '@/lib/device/dialogs';
import { printDoc, sharePdf, stamped } from '@/lib/link/documents';
import type { BooksPeriod } from '@/lib/money/periods';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';

export type Work = 'save' | 'notes' | 'share' | 'print';

const FAILED: Record<Work, string> = {
  save: "Didn't save",
  notes: 'Tovo couldn’t read it',
  share: "Couldn't make it",
  print: "Couldn't make it",
};

/** What is said of a year that the farmer has turned from meanwhile; a page to print or send shows by itself. */
const DONE: Partial<Record<Work, Words>> = {
  save: ['Saved', 'Your answers are saved.'],
  notes: ['Tovo has read it', 'His notes are in the pack.'],
};

/** A year that was opened on this screen. */
type OpenYear = {
  record?: YearEndRecord;
  /** False where the figures may lack this phone's newest records. */
  hasNewest?: boolean;
  /** Why the last asking failed. */
  say: string;
  form: PackForm;
  /** What the form would say if nothing had been changed in it. */
  stored: PackForm;
  /** The last thing that happened to the answers is that they were saved. */
  isSaved?: boolean;
};

const BLANK = formOf({});
const NEW: OpenYear = { say: '', form: BLANK, stored: BLANK };

/** The years' packs, one of them in front. Each year keeps what was typed for it, and an answer only ever changes its own. */
export function useYearEndPack(years: readonly BooksPeriod[]) {
  const [chosen, choose] = useState(years[0]!.to);
  const year = years.find(({ to }) => to === chosen) ?? years[0]!;
  const { answers: opened, answer } = useAnswers<Record<string, OpenYear>>({});
  const [busy, setBusy] = useState<Work>();
  const inFront = useRef<string>(undefined);
  const asked = useRef<Record<string, object>>({}); // by year, the last request: what an earlier one brings is old
  const { from, to, label } = year;
  const open = opened[to] ?? NEW;

  const change = useCallback(
    (to: string, more: (was: OpenYear) => Partial<OpenYear>) =>
      answer((all) => {
        const was = all[to] ?? NEW;
        return { [to]: { ...was, ...more(was) } };
      }),
    [answer],
  );
  /** Puts in an answer to a request that said `sent`, or what is stored where it said nothing. */
  const keep = useCallback(
    (to: string, record: YearEndRecord, sent?: PackForm) =>
      change(to, (was) => {
        const stored = formOf(record.answers);
        return { record, stored, form: takeIn(was.form, sent ?? was.stored, stored), say: '' };
      }),
    [change],
  );

  const load = useCallback(async () => {
    const mine = (asked.current[to] = {});
    change(to, () => ({ say: '' }));
    try {
      const { hasNewest, ...record } = await loadYearEnd(from, to);
      if (asked.current[to] !== mine) return;
      keep(to, record);
      change(to, () => ({ hasNewest }));
    } catch (error) {
      if (asked.current[to] === mine) change(to, () => ({ say: (error as Error).message }));
    }
  }, [from, to, change, keep]);

  const sending = useRef<string>(undefined);
  useFocusEffect(
    useCallback(() => {
      inFront.current = to;
      if (sending.current !== to) void load(); // else the answer to that brings all
      return () => void (inFront.current = undefined);
    }, [to, load]),
  );

  const save = async () => {
    const { rows } = open.record!.pack.stock.livestock;
    answersOf(open.form, rows); // what is no number is told before anything is asked
    const now = await readYearEnd(from, to); // another phone may have saved answers that aren't on this screen yet
    keep(to, now);
    const form = takeIn(open.form, open.stored, formOf(now.answers));
    const answers = answersOf(form, rows);
    const saved = formOf(answers);
    const record = await settled(
      year,
      () => saveYearEnd(from, to, answers),
      (now) => isSame(formOf(now.answers), saved) && now,
    );
    keep(to, record, form);
    return record;
  };

  const read = async ({ notes: before }: YearEndRecord) => {
    const notes = await settled(
      year,
      () => askTovo(from, to),
      (now) => !isSame(now.notes, before) && now.notes,
    );
    change(to, ({ record }) => ({ record: record && { ...record, notes } }));
  };

  const makePdf = async (work: 'share' | 'print') => {
    const html = await packPage(from, to);
    await (work === 'print' ? printDoc(html) : sharePdf(html, stamped(`Year-end pack to ${to}`)));
  };

  /** Each begins with a save, so that what comes of it has what was typed. */
  const run = async (work: Work) => {
    setBusy(work);
    sending.current = to;
    asked.current[to] = {};
    try {
      const record = await save();
      if (work === 'save') change(to, () => ({ isSaved: true }));
      else if (work === 'notes') await read(record);
      else await makePdf(work);
      const [title, words] = DONE[work] ?? [];
      if (title && inFront.current !== to) await tell(title, `${label}: ${words}`);
    } catch (error) {
      const why = (error instanceof Error && error.message) || 'Try again.';
      const here = inFront.current === to ? why : `${label}: ${why}`;
      // Once the screen was left, nothing is "still on this screen".
      await tell(error instanceof NoWord ? 'No answer came back' : FAILED[work], inFront.current ? here : label);
    } finally {
      sending.current = undefined;
      setBusy(undefined);
    }
  };

  useAskToLeave(Object.values(opened).some(({ form, stored }) => !isStored(form, stored)));

  const edit = (more: Partial<PackForm>) => change(to, ({ form }) => ({ form: { ...form, ...more }, isSaved: false }));

  return { year, choose, ...open, load, edit, busy, run };
}

export type Pack = ReturnType<typeof useYearEndPack>;
