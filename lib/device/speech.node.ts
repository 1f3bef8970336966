import type { Hear, Recogniser } from './speech';

type Asked = Parameters<typeof import('./speech').recognise>[0];

/**
 * For tests: the phone's recogniser. `hear` is set while it listens, and takes what a test has it hear; `end` has it end by
 * itself. `last` is what it understands only when it is asked to stop; with `neverEnds` it doesn't say by itself that it ended.
 * One that fails may find that out only `late`, once it was told to begin.
 */
export const recogniser = {
  isInstalled: true,
  isAvailable: true,
  isAllowed: true as boolean | Promise<boolean>,
  locales: ['en-GB'],
  fails: false as boolean | 'late',
  last: '',
  neverEnds: false,
  asked: undefined as Asked | undefined,
  hear: undefined as Hear | undefined,
  end: () => {},
};

export const isInstalled = () => recogniser.isInstalled;
export const isAvailable = () => recogniser.isAvailable;
export const knowsLocale = async (locale: string) => recogniser.locales.includes(locale);
export const mayRecognise = async () => recogniser.isAllowed;

export function recognise(asked: Asked, hear: Hear): Recogniser {
  if (recogniser.fails === true) throw new Error('The recogniser is busy.');
  Object.assign(recogniser, { asked, hear });
  const ended = new Promise<void>((end) => {
    recogniser.end = () => {
      recogniser.hear = undefined;
      end();
    };
  });
  const begun = !recogniser.fails;
  if (!begun) recogniser.end();
  return {
    begun: Promise.resolve(begun),
    ended,
    stop: () => {
      if (recogniser.neverEnds) return;
      if (recogniser.last) hear.onResult(recogniser.last, true);
      recogniser.end();
    },
    abort: () => {
      recogniser.hear = undefined;
      hear.onError('aborted');
      if (!recogniser.neverEnds) recogniser.end();
    },
  };
}
