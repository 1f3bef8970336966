/** Only Node can tell a call made inside a save from another screen's; see inside.node.ts. */
export const inside: import('node:async_hooks').AsyncLocalStorage<{ fault?: unknown }> | null = null;
