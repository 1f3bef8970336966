import type { Refile, RefileSuggestion } from '@/lib/books/sort/refile';
import type { Answer } from './host';
import { pick } from './play';

/** What a supplier's name tells of what it sells. */
const SELLS = {
  feed: /feed|mill/i,
  vet: /vet/i,
  bedding: /straw|bedding/i,
  contract: /contract|baling/i,
  haulage: /market|mart|haul/i,
  fuel: /fuel|oil|diesel/i,
  repairs: /tractor|machin|engineer/i,
  buildings: /fenc|timber/i,
  sprays: /agronom|spray/i,
  power: /power|electric|water/i,
  insurance: /mutual|insur/i,
};

/** Plays who reads a farm's papers once more: sure where the supplier's name or the e-mail's subject tells, else it guesses. */
export const refile: Answer<Refile> = (_, { items }) => ({
  suggestions: items.map(({ kind, id, supplier, subject }): RefileSuggestion => {
    if (!supplier && !subject) return { kind, id, error: 'nothing to read' };
    const [known] = Object.entries(SELLS).find(([, words]) => words.test(`${supplier} ${subject ?? ''}`)) ?? [];
    const category = known ?? pick(id, ['tools', 'office', 'other']);
    return { kind, id, category, sure: !!known, why: `Made up from the name “${supplier}”.` };
  }),
});
