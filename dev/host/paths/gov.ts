import type { Answer } from '../host';
import { notPlayed } from '../play';

export const gov: Answer = () => notPlayed('The cattle register');
