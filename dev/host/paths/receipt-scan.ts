import type { Answer } from '../host';
import { notPlayed } from '../play';

export const receiptScan: Answer = () => notPlayed('Reading papers');
