import type { Answer } from '../host';
import { notPlayed } from '../play';

export const desk: Answer = () => notPlayed('Signing in a computer');
