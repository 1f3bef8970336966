import { expect, test } from 'vitest';
import { HmrcSay } from './hmrc';
import { sendToHmrc } from './sending';

const NOT_SENT = 'Needs signal. Nothing was sent.';

test.each([
  ['never left', false, false, NOT_SENT],
  ['got no answer and isn’t there', true, false, NOT_SENT],
  ['got no answer, which can’t be seen there', true, undefined, /can't tell/],
  ['ran out of time, and may still arrive', 'later', false, /can't tell/],
] as const)('what %s', async (_, mayHaveArrived, arrived, said) => {
  const send = async () => {
    throw new HmrcSay(NOT_SENT, 'offline', mayHaveArrived);
  };
  await expect(sendToHmrc('vat', { send, load: async () => 'now', hasArrived: () => arrived })).rejects.toThrow(said);
});
