import { tell } from '@/lib/device/dialogs';

/** Says that something couldn't be made, and why, where that is known. */
export const tellFailure = (title: string, error: unknown) =>
  tell(title, (error instanceof Error && error.message) || 'Try again.');
