import type { Answer } from '../host';
import { notPlayed } from '../play';

export const tovo: Answer = () => notPlayed('The assistant');
