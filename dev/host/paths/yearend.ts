import type { Answer } from '../host';
import { notPlayed } from '../play';

export const yearend: Answer = () => notPlayed('The year-end pack');
