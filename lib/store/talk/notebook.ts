import { todayIso } from '@/lib/base/days';
import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { takeRows } from '@/lib/store/pulled';
import { forgetRow, insert, updateAll } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

/** A goal for the season (one at a time), a fact, how the farmer likes it, a correction, or a view of a suggestion. */
export type NotebookKind = 'goal' | 'fact' | 'preference' | 'correction' | 'feedback';
export type TovoNote = Row<'tovo_notes', { kind: NotebookKind }>;

/** The notebook as the assistant is sent it. */
export type TovoNotebook = { goal: string | null; notes: { said: string; about: string; note: string }[] };

export type NewNote = {
  kind: NotebookKind;
  text: string;
  about?: string | null;
  aboutId?: string | null;
  aboutName?: string | null;
  saidOn?: string | null;
};

const MOST_NOTES = 80;
const LEAD_IN: { [Kind in NotebookKind]?: string } = { correction: 'Correction — ', feedback: 'On a suggestion — ' };

/** The latest first. */
export const listNotes = (open?: Db) =>
  select<TovoNote>(open, 'SELECT * FROM tovo_notes ORDER BY saidOn DESC, createdAt DESC');

export const goalNote = async (open?: Db) => (await listNotes(open)).find(({ kind }) => kind === 'goal') ?? null;

/** Writes a note down; a new goal takes the place of any old one. */
export const addNote = ({ kind, text, about, aboutId, aboutName, saidOn }: NewNote, open?: Db) =>
  save(async (db) => {
    if (kind === 'goal') {
      const old = await db.all<{ id: string }>("SELECT id FROM tovo_notes WHERE kind = 'goal'");
      for (const goal of old) await forgetRow('tovo_notes', goal.id, db);
    }
    const note: TovoNote = {
      id: id(),
      kind,
      text: text.trim().replace(/\s+/g, ' '),
      about: about ?? 'farm',
      aboutId: aboutId ?? null,
      aboutName: aboutName ?? null,
      saidOn: saidOn ?? todayIso(),
      createdAt: nowIso(),
    };
    await insert(db, 'tovo_notes', note);
    return note;
  }, open);

/** A field or building has got another name: what was noted of it goes on being about it. Stock may go by the same name. */
export async function renameInNotes(was: string, now: string, db: Db) {
  const isOfIt = ({ about, aboutName }: TovoNote) =>
    /^(field|building)$/i.test(about) && aboutName?.trim().toLowerCase() === was.trim().toLowerCase();
  const ids = (await listNotes(db)).filter(isOfIt).map((note) => note.id);
  await updateAll(db, 'tovo_notes', ids, { aboutName: now });
}

export const forgetNote = (noteId: string, open?: Db) => save((db) => forgetRow('tovo_notes', noteId, db), open);

/** What the assistant is told with every question; nothing while the notebook is empty or can't be read. */
export async function notebookForTovo(): Promise<TovoNotebook | undefined> {
  const notes = await listNotes().catch(() => []);
  if (!notes.length) return undefined;
  return {
    goal: notes.find(({ kind }) => kind === 'goal')?.text ?? null,
    notes: notes
      .filter(({ kind }) => kind !== 'goal')
      .slice(0, MOST_NOTES)
      .map(({ kind, text, about, aboutName, saidOn }) => ({
        said: saidOn,
        about: aboutName ? `${about}: ${aboutName}` : about,
        note: (LEAD_IN[kind] ?? '') + text,
      })),
  };
}

export const notesForPush = async (open?: Db) => ({ tovo_notes: await listNotes(open) });

export const applyNotesFromPull = (data: { tovo_notes?: unknown }, open?: Db) =>
  takeRows('tovo_notes', data.tovo_notes, open);
