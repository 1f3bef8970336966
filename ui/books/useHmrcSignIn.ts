import { connectHmrc } from '@/lib/books/hmrc';
import { useSignIn } from './useSignIn';

/** Signs in to HMRC and then has the screen load again. `late` is what to say where the farmer took too long. */
export const useHmrcSignIn = (load: () => Promise<unknown>, late?: string) =>
  useSignIn({ name: 'HMRC', connect: connectHmrc, load, late });
