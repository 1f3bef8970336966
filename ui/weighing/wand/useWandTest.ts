import { useEffect, useRef, useState } from 'react';
import { setMeta } from '@/lib/store/meta';
import type { Box } from '@/ui/herd/tags/WandBox';

/** How long a read is waited for, in milliseconds. */
const WAIT = 20_000;
const SHOWN = 6;

export type TestState = 'idle' | 'waiting' | 'ok' | 'nothing';

/** Whether anything comes through from the wand, and what. */
export function useWandTest() {
  const [test, setTest] = useState<{ state: TestState }>({ state: 'idle' });
  const [reads, setReads] = useState<readonly string[]>([]);
  const [odd, setOdd] = useState('');
  const box = useRef<Box>(null);

  useEffect(() => {
    if (test.state !== 'waiting') return;
    const timer = setTimeout(() => setTest({ state: 'nothing' }), WAIT);
    return () => clearTimeout(timer);
  }, [test]);

  const wait = () => setTest({ state: 'waiting' });
  const came = (tags: readonly string[], text = '') => {
    setTest({ state: 'ok' });
    setOdd(text);
    setReads((was) => [...[...tags].reverse(), ...was].slice(0, SHOWN));
    setMeta('wandOkAt', new Date().toISOString()).catch(() => {}); // the wand works all the same
  };

  return {
    state: test.state,
    /** The tags that were read, the newest first. */
    reads,
    /** What came last, where it held no tag. */
    odd,
    box,
    start: () => {
      wait();
      box.current?.focus(); // one that isn't there yet takes the focus as it comes
    },
    /** What the box hands on. */
    reader: {
      // A read that has begun isn't cut off.
      onSearch: (text: string) => void (text && test.state === 'waiting' && wait()),
      onTags: (tags: string[]) => came(tags),
      onOdd: (text: string) => came([], text),
    },
  };
}

export type WandTest = ReturnType<typeof useWandTest>;
