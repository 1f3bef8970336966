import type { Answer } from '../host';
import { notPlayed } from '../play';

export const herdImport: Answer = () => notPlayed('Reading herd lists');
