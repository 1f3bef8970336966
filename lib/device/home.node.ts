import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** The folder that stands for the phone's own storage: a new one for each process unless TAVREL_HOME names one. */
export const home = () => (process.env.TAVREL_HOME ??= mkdtempSync(join(tmpdir(), 'tavrel-')));
