import type { Answer } from '../host';
import { notPlayed } from '../play';

export const invoice: Answer = () => notPlayed('Sending invoices');
