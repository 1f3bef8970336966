import type { SpaceKind } from '@/lib/land/lookUps/space';
import type { Colour } from './png';

/** From bare to lush. */
const RAMPS: { [Kind in SpaceKind]: readonly [Colour, Colour, Colour] } = {
  true: [
    [164, 136, 102],
    [126, 140, 80],
    [58, 96, 42],
  ],
  green: [
    [150, 84, 44],
    [232, 216, 112],
    [20, 118, 50],
  ],
};

const COVERS: { [Kind in SpaceKind]: { [cover: string]: Colour } } = {
  true: { Water: [44, 66, 84], Woodland: [40, 62, 36], 'Hard standing': [178, 174, 168] },
  green: { Water: [70, 90, 140], 'Hard standing': [120, 60, 36] },
};

const STEPS = 50;

const mixed = ([low, middle, high]: (typeof RAMPS)[SpaceKind], part: number) => {
  const [from, to, way] = part < 0.5 ? [low, middle, 2 * part] : [middle, high, 2 * part - 1];
  return from.map((value, i) => Math.round(value + (to[i]! - value) * way)) as unknown as Colour;
};
const stepsOf = (kind: SpaceKind) => Array.from({ length: STEPS + 1 }, (_, i) => mixed(RAMPS[kind], i / STEPS));
const COLOURS = { true: stepsOf('true'), green: stepsOf('green') };

/** How a piece of land looks from above, by what is on it or else by how green it is. */
export const landColour = (kind: SpaceKind, greenness: number, cover = ''): Colour =>
  COVERS[kind][cover] ?? COLOURS[kind][Math.round(STEPS * Math.min(1, Math.max(0, greenness)))]!;
