import type { Frame } from './frames';

/** How long a line that hasn't ended waits for its rest, in milliseconds. */
const PATIENCE = 250;
/** Some heads end no line and never pause: so many bytes are taken as they stand. */
const LONGEST = 256;
const NUMBER = '0123456789.,';

/** Cuts the bytes of a connection, in whatever pieces they come, into lines. A line keeps the byte that ended it. */
export function lineCutter(onLine: (line: Frame) => void) {
  let line: number[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** The line before was cut where a packet ended, which may be inside a number: the rest of it would be another one. */
  let isCut = false;

  /** Takes the line as ended. */
  function flush() {
    clearTimeout(timer);
    const done = line;
    line = [];
    if (done.length) onLine(done);
  }

  return {
    flush,
    take(bytes: Frame) {
      clearTimeout(timer);
      for (const byte of bytes) {
        if (isCut && NUMBER.includes(String.fromCharCode(byte))) continue;
        isCut = false;
        const isEnd = byte === 13 || byte === 10;
        if (isEnd && !line.length) continue; // the second half of CR LF
        line.push(byte);
        if (isEnd) flush();
      }
      isCut ||= line.length > LONGEST;
      if (isCut) flush();
      else if (line.length) timer = setTimeout(flush, PATIENCE);
    },
    stop() {
      clearTimeout(timer);
      line = [];
    },
  };
}
