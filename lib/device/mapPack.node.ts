import type * as phone from './mapPack';

/** For tests: what the phone says of keeping a map, and the areas that it was asked for. */
export const packs = {
  none: null as ReturnType<typeof phone.noMapToKeep>,
  /** What is told on the way; an error ends it. */
  comes: [41.6, 100] as (number | Error)[],
  bytes: 12_400_000,
  asked: [] as Parameters<typeof phone.keepMap>[0][],
};

export const noMapToKeep: typeof phone.noMapToKeep = () => packs.none;

export const keepMap: typeof phone.keepMap = async (area, onPercent) => {
  packs.asked.push(area);
  for (const come of packs.comes) {
    if (come instanceof Error) throw come;
    onPercent(come);
    await new Promise((next) => setTimeout(next, 5));
  }
  return packs.bytes;
};
