import { tell, Told } from '@/lib/device/dialogs';

/** Says that something couldn't be made, and why, where that is known. What knows its own words (`Told`) says those. */
export const tellFailure = (title: string, error: unknown) =>
  error instanceof Told ? tell(...error.words) : tell(title, (error instanceof Error && error.message) || 'Try again.');
