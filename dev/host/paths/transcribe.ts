import { Refused } from '@/lib/link/failures';
import type { Transcribe } from '@/lib/link/waiting/voice';
import type { Answer } from '../host';
import { pick, recordsOf } from '../play';

/** Words that nobody spoke, about one of the farm's own cattle where there are any. */
export const transcribe: Answer<Transcribe> = (host, { audioBase64 }, { farm }) => {
  if (!audioBase64) throw new Refused(400, { error: 'There is no recording' });
  const cow = pick(audioBase64, recordsOf(host, farm, 'animals'));
  const fault = pick(audioBase64, ['is lame', 'has a runny eye', 'is off its feed']);
  return { text: `Made-up voice note: ${cow?.tag ?? 'the old dog'} ${fault}.` };
};
