import type { Recogniser } from './speech';

/** A browser is never an old build, but what is said there is recorded: Chromium offers to recognise speech, and fails. */
export const isInstalled = () => true;
export const isAvailable = () => false;
export const knowsLocale = async () => false;
export const mayRecognise = async () => false;

export function recognise(): Recogniser {
  throw new Error('A browser records what is said.');
}
