import type { Frame } from './frames';

/** How long a line that hasn't ended waits for its rest, in milliseconds. */
const PATIENCE = 250;
/** Some heads end no line and never pause: so many bytes are taken as they stand. */
const LONGEST = 256;

/** Cuts the bytes of a connection, in whatever pieces they come, into lines. A line keeps the byte that ended it. */
export function lineCutter(onLine: (line: Frame) => void) {
  let line: number[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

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
        const isEnd = byte === 13 || byte === 10;
        if (isEnd && !line.length) continue; // the second half of CR LF
        line.push(byte);
        if (isEnd) flush();
      }
      if (line.length > LONGEST) flush();
      else if (line.length) timer = setTimeout(flush, PATIENCE);
    },
    stop() {
      clearTimeout(timer);
      line = [];
    },
  };
}
