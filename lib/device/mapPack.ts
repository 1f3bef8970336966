import { offlineManager } from '@rnmapbox/maps';
import { MAPBOX_TOKEN, SATELLITE } from './mapStyle';
import type { Point } from './mapTypes';

/** Why no map can be kept for places without signal: a browser keeps none, and without a key there is none to fetch. */
export const noMapToKeep = (): 'browser' | 'key' | null => (MAPBOX_TOKEN ? null : 'key');

/** By turns: one map can't take another's name, and the old one stays until the new one is whole. */
const NAMES = ['farm', 'farm-2'] as const;

/** A map that hasn't moved on for so long has lost its signal. */
const PATIENCE = 60_000;

/**
 * Keeps the map between a south-west and a north-east corner, in place of the one kept before, and gives its size in
 * bytes. Meanwhile it tells the per cent that have come.
 */
export async function keepMap([southWest, northEast]: readonly [Point, Point], onPercent: (percent: number) => void) {
  const name = await freeName();
  await offlineManager.deletePack(name); // what an earlier try left
  let failure: Error | undefined;
  let last = { percent: -1, at: Date.now() };
  const come = (percent: number) => {
    if (!(percent >= 0) || percent === last.percent) return;
    last = { percent, at: Date.now() };
    onPercent(percent);
  };
  await offlineManager.createPack(
    { name, styleURL: SATELLITE, minZoom: 11, maxZoom: 17, bounds: [northEast, southWest] },
    (_, { percentage }) => come(percentage),
    (_, { message }) => (failure = new Error(message)),
  );
  // The reports may end early, and of a map whose parts are all there none comes: so the phone is asked as well.
  for (let needed = 0; ;) {
    await new Promise((next) => setTimeout(next, 1000));
    const now = await statusOf(name);
    if (now) come(now.percentage);
    if (!failure && Date.now() - last.at > PATIENCE) failure = new Error('The map stopped coming.');
    if (failure) {
      await offlineManager.deletePack(name).catch(() => {});
      throw failure;
    }
    // How much is needed it learns bit by bit.
    if (now && isWhole(now) && now.requiredResourceCount === needed) {
      for (const old of NAMES) if (old !== name) await offlineManager.deletePack(old).catch(() => {});
      return now.completedResourceSize || 0;
    }
    needed = now?.requiredResourceCount ?? 0;
  }
}

async function freeName() {
  for (const name of NAMES) {
    const status = await statusOf(name);
    if (!status || !isWhole(status)) return name;
  }
  return NAMES[0];
}

/** Null where there is no such map. */
const statusOf = async (name: string) =>
  (await (await offlineManager.getPack(name))?.status().catch(() => null)) ?? null;

type Status = NonNullable<Awaited<ReturnType<typeof statusOf>>>;
const isWhole = ({ completedResourceCount: come, requiredResourceCount: needed }: Status) =>
  needed > 0 && come === needed;
