import type { Answer } from '../host';
import { notPlayed } from '../play';

export const hmrc: Answer = () => notPlayed('The tax office');
