import { tell, Told } from '@/lib/device/dialogs';
import { NO_SIGNAL, NotSent } from '@/lib/link/failures';

/** Says that something couldn't be made, and why, where that is known. What knows its own words (`Told`) says those. */
export const tellFailure = (title: string, error: unknown) =>
  error instanceof Told ? tell(...error.words) : tell(title, reasonOf(error) || 'Try again.');

function reasonOf(error: unknown) {
  if (!(error instanceof Error)) return '';
  if (error.message !== NO_SIGNAL) return error.message;
  return `${error instanceof NotSent ? 'No signal' : 'No answer came'}. Try again when you have bars.`;
}
