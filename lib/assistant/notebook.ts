import { pastDay } from '@/lib/base/when';
import { listNotes, type NotebookKind, type TovoNote } from '@/lib/store/talk/notebook';

/** What the assistant was told that the records don't hold: the season's goal, and all else, the latest first. */
export async function readNotebook() {
  const all = await listNotes();
  return {
    goal: all.find(({ kind }) => kind === 'goal')?.text ?? '',
    notes: all.filter(({ kind }) => kind !== 'goal'),
  };
}

const LABELS = new Map<string, string>([
  ['fact', 'Fact'],
  ['correction', 'Correction'],
  ['preference', 'How you like it'],
  ['goal', 'Goal'],
  ['feedback', 'On a suggestion'],
] satisfies [NotebookKind, string][]);

/** "Correction · Bottom Field · 5 Mar". The kind may be one that this version doesn't know. */
export const noteHead = ({ kind, aboutName, saidOn }: TovoNote) =>
  `${LABELS.get(kind) ?? ''}${aboutName ? ` · ${aboutName}` : ''} · ${pastDay(saidOn)}`;
