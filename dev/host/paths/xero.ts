import type { Answer } from '../host';
import { notPlayed } from '../play';

export const xero: Answer = () => notPlayed('Xero');
