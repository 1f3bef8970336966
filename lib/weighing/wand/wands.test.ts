import { expect, test } from 'vitest';
import { isReader } from './wands';

test('a name is a tag reader’s by its maker or model, unless something else goes by such a name', () => {
  const readers = ['XRS2 4711', 'Gallagher HR5', 'AWR300', 'Agrident APR 600', 'allflex rs420', 'EID Stick', 'SDL440S'];
  const phones = ['Reid’s phone', 'April’s iPhone', 'Lawrence'];
  const others = ['Fire TV Stick 4K', 'Roku Streaming Stick', 'Tru-Test S3', 'Datamars XR5000', 'Gallagher TW-3'];
  expect([...readers, ...phones, ...others].filter(isReader)).toEqual(readers);
});
