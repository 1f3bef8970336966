/** A browser's own dialogs hold two buttons, so the app draws them all. */
export { draw as show } from './drawnDialogs';
