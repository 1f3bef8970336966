import { useEffect, useRef } from 'react';
import { choosePhoto, takePhoto } from '@/lib/device/photos';
import { NO_PHOTO } from '@/lib/link/papers/readPaper';
import { photoAt, type PaperPhoto } from '@/lib/money/papers/paperPhoto';
import { NO_LINES, readAs, type PaperKind, type PaperLines } from '@/lib/money/papers/papers';
import { useAnswers } from '@/ui/kit/useAnswers';

type Paper<Reading, Answers> = {
  /** What the farmer answered: it stays, whatever a photo says. */
  own: Partial<Answers>;
  /** What the last photo filled in; the next one takes its place. */
  filled: Partial<Answers>;
  lines: PaperLines;
  reading?: Reading;
  /** What else there is to say than what the reading says. */
  note?: string | null;
  photo?: PaperPhoto;
  busy: boolean;
};

/** What a form was opened with: a photo's address, and what was read off it already. */
type Opened<Reading> = { photo?: string; reading?: Reading };

/**
 * A form for a photographed paper. An answer is what the farmer typed, else what the last photo filled in, else as the form
 * begins (`start`).
 */
export function usePaper<Reading extends object, Answers extends Record<string, string>>(
  kind: PaperKind<Reading, Answers>,
  start: Answers,
  { photo: address, reading }: Opened<Reading>,
) {
  const { answers: paper, answer: put } = useAnswers<Paper<Reading, Answers>>(() => ({
    own: {},
    filled: {},
    lines: NO_LINES,
    ...(reading && taken(kind, reading)),
    busy: !!address,
  }));
  const asked = useRef<AbortController>(null);
  useEffect(() => () => asked.current?.abort(), []);

  useEffect(() => {
    if (!address) return;
    // It may take a slow phone a while, and a newer photo may be there by then.
    const keep = (what: { photo: PaperPhoto } | { note: string }) =>
      put((now) => (now.photo ? {} : { ...what, busy: false }));
    photoAt(address).then(
      (photo) => keep({ photo }),
      () => keep({ note: NO_PHOTO.failed.error }),
    );
  }, [address, put]);

  const read = async ({ base64 }: { base64: string }) => {
    asked.current?.abort(); // of two readings only the later one counts
    const { signal } = (asked.current = new AbortController());
    const read = await readAs<Reading>(kind, base64, signal);
    if (!read) return;
    if (!read.reading) return put({ note: read.note, busy: false });
    const { filled, lines, reading } = taken(kind, read.reading);
    // A box that was cleared holds nothing that the farmer typed.
    const isKept = ([name, value]: [string, string]) => value || !filled[name];
    put(({ own }) => ({
      own: Object.fromEntries(Object.entries(own).filter(isKept)) as Partial<Answers>,
      filled,
      lines,
      reading,
      note: null,
      busy: false,
    }));
  };

  /** Gives once there is a photo, and not only when that is read. */
  const snap = async (from: 'camera' | 'library') => {
    const photo = await (from === 'camera' ? takePhoto : choosePhoto)(0.4);
    if (typeof photo === 'string') return NO_PHOTO[photo] && put({ note: NO_PHOTO[photo].error });
    put({ photo, filled: {}, lines: NO_LINES, reading: undefined, note: kind.wait, busy: true });
    void read(photo);
  };

  const answers: Answers = { ...start, ...paper.filled, ...paper.own };
  const answer = (name: keyof Answers) => (value: string) => put(({ own }) => ({ own: { ...own, [name]: value } }));
  return {
    ...paper,
    answers,
    /** All that differs from how the form began. */
    changes: { ...paper.filled, ...paper.own },
    snap,
    setLines: (lines: PaperLines) => put({ lines }),
    picked: (name: keyof Answers) => ({ value: answers[name], onChange: answer(name) }),
    typed: (name: keyof Answers) => ({ value: answers[name], onChangeText: answer(name) }),
  };
}

const taken = <Reading extends object, Answers extends object>(
  kind: PaperKind<Reading, Answers>,
  reading: Reading,
) => ({ filled: kind.answers(reading), lines: kind.lines(reading), reading });
