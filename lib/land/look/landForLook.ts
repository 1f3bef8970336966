/**
 * Much of the land's code hangs on this, and the first screen has no use for it: a browser fetches it with the first look. It
 * can only where no other file imports this one.
 */
export { landForTovo } from './summary';
