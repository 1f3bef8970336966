import { expect, test } from 'vitest';
import { askTovo } from '@/dev/askTovo';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { junkFrom } from '@/dev/junk';
import { Refused } from '@/lib/link/failures';
import { addNote, listNotes } from '@/lib/store/talk/notebook';

freshFarm();
const host = freshHost();

test('a refusal keeps its notes and drops its draft', async () => {
  await addNote({ kind: 'goal', text: 'More grass' });
  host.answers['/api/tovo'] = new Refused(402, {
    error: 'Your credit balance is too low',
    draft: { kind: 'birth' },
    notes: [
      { kind: 'fact', text: ' The  beck floods ', about: 'field', aboutName: 'Low Field' },
      { kind: 'goal' },
      'moo',
    ],
  });
  const message = await askTovo('Does the beck flood?');
  const [fact, goal] = await listNotes();
  expect(message).toEqual({
    id: expect.stringMatching(/^a\d+$/),
    role: 'assistant',
    text: "I'm not on shift just yet — the office is sorting my wages. Try me again shortly.",
    noted: [{ id: fact!.id, text: 'The beck floods' }],
  });
  expect([fact!.about, fact!.aboutName, goal!.text]).toEqual(['field', 'Low Field', 'More grass']);
});

test('answers of any shape leave a chat that goes on', async () => {
  const junk = junkFrom(1);
  let sent = 0;
  host.answers['/api/tovo'] = () => {
    const reply = { answer: junk(), draft: junk(), notes: junk(), error: junk() as string };
    if (sent++ % 5 === 0) throw new Refused(402, reply);
    return reply;
  };
  for (let i = 0; i < 100; i++)
    expect(await askTovo('Moo?')).toMatchObject({ role: 'assistant', text: expect.stringMatching(/./) });
  expect((await listNotes()).length).toBeGreaterThan(0);
  host.answers['/api/tovo'] = { answer: 'Yes.' };
  expect((await askTovo('Is it?')).text).toBe('Yes.');
});
