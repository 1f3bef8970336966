/** A kept map as the phone tells of it. */
export type PackStatus = {
  percentage: number;
  completedResourceCount: number;
  requiredResourceCount: number;
  completedResourceSize: number;
};

type Packs = {
  /** Null where there is no such map. */
  status: (name: string) => Promise<PackStatus | null>;
  /** Begins to fetch one; it may tell how far it is, and that it failed. */
  begin: (name: string, onPercent: (percent: number) => void, onFailure: (why: string) => void) => Promise<void>;
  remove: (name: string) => Promise<void>;
};

/** One map can't take another's name, so each new one has the name that is free. */
const NAMES = ['farm', 'farm-2'] as const;

/** A map that hasn't moved on for so long has lost its signal. */
const PATIENCE = 60_000;

const isWhole = (status: PackStatus | null): status is PackStatus =>
  !!status && status.requiredResourceCount > 0 && status.completedResourceCount === status.requiredResourceCount;

/** Fetches a map, and gives its size in bytes. The one that was kept before goes only once the new one is whole. */
export async function keepInTurns(packs: Packs, onPercent: (percent: number) => void, pause = 1000) {
  const [first, second] = NAMES;
  const [name, old] = isWhole(await packs.status(first)) ? [second, first] : [first, second];
  await packs.remove(name); // what an earlier try left
  let failure: string | undefined;
  let last = { percent: -1, at: Date.now() };
  const come = (percent: number) => {
    if (!(percent >= 0) || percent === last.percent) return;
    last = { percent, at: Date.now() };
    onPercent(percent);
  };
  await packs.begin(name, come, (why) => (failure = why));
  // What it tells may end early, and of a map whose parts are all there nothing comes: so it is asked as well.
  for (let needed = 0; ;) {
    await new Promise((next) => setTimeout(next, pause));
    const status = await packs.status(name);
    if (status) come(status.percentage);
    if (Date.now() - last.at > PATIENCE) failure ??= 'The map stopped coming';
    if (failure) {
      await packs.remove(name).catch(() => {});
      throw new Error(failure);
    }
    // How much it needs it learns bit by bit.
    if (isWhole(status) && status.requiredResourceCount === needed) {
      await packs.remove(old).catch(() => {});
      return status.completedResourceSize || 0;
    }
    needed = status?.requiredResourceCount ?? 0;
  }
}
