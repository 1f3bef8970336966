import { expect, test } from 'vitest';
import { inCache, writeBase64 } from './files';
import { readPickedText } from './pickedText';

test.each([
  ['a phone or a new computer', Buffer.from('Blonde d’Aquitaine, £1,150')],
  ['one that marks its files', Buffer.from('\uFEFFBlonde d’Aquitaine, £1,150')],
  ['an older Windows program', Buffer.from('Blonde d\x92Aquitaine, \xA31,150', 'latin1')],
  ['a spreadsheet as Unicode text', Buffer.from('\uFEFFBlonde d’Aquitaine, £1,150', 'utf16le')],
  ['a weigh head that doesn’t mark it', Buffer.from('Blonde d’Aquitaine, £1,150', 'utf16le')],
  ['the same on an old Mac', Buffer.from('\uFEFFBlonde d’Aquitaine, £1,150', 'utf16le').swap16()],
])('a list written by %s reads as it was written', async (_, bytes) => {
  const address = inCache('list.csv');
  await writeBase64(address, bytes.toString('base64'));
  expect(await readPickedText({ name: 'list.csv', address })).toBe('Blonde d’Aquitaine, £1,150');
});

test('a film isn’t read as a list', async () => {
  await expect(readPickedText({ name: 'calf.mp4', address: inCache('calf.mp4'), size: 3e8 })).rejects.toThrow(
    'too big',
  );
});
