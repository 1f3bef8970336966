import { AsyncLocalStorage } from 'node:async_hooks';

/** The save that the running code is part of, so that tests catch a call that would wait for itself for ever. */
export const inside = new AsyncLocalStorage<{ fault?: unknown }>();
