import type { Answer } from '../host';
import { notPlayed } from '../play';

export const quickbooks: Answer = () => notPlayed('QuickBooks');
