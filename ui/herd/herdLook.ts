import { router } from 'expo-router';
import type { Herd } from '@/lib/store/herd/kinds';
import { colors } from '@/ui/theme';

/** How each herd is named and drawn, in the order in which they stand. `unit` follows a head count. */
export const HERD_LOOK = {
  beef: {
    label: 'Beef',
    icon: 'cow',
    unit: 'cattle',
    tile: colors.beefTile,
    ink: colors.ink,
    tint: colors.surface,
  },
  dairy: {
    label: 'Dairy',
    icon: 'milk',
    unit: 'cows',
    tile: colors.dairyTile,
    ink: colors.ink,
    tint: colors.surface,
  },
  sheep: {
    label: 'Sheep',
    icon: 'sheep',
    unit: 'sheep',
    tile: colors.sheepTile,
    ink: colors.ink,
    tint: colors.surface,
  },
} as const satisfies Record<Herd, object>;

export const HERDS = Object.keys(HERD_LOOK) as Herd[];

/** What a wizard asks first where a farm may have both. */
export const SPECIES = [
  { key: 'cattle', label: 'Cattle' },
  { key: 'sheep', label: 'Sheep' },
] as const;

export const isHerd = (text?: string): text is Herd => !!text && Object.hasOwn(HERD_LOOK, text);

/** Opens a herd's own screen, or with a `view` one of those behind it. */
export const openHerd = (herd: Herd, part: { view?: 'groups' | 'health'; group?: string; list?: string } = {}) =>
  router.push({ pathname: '/herd', params: { type: herd, ...part } });

export const openAnimal = (id: string) => router.push({ pathname: '/animal/[id]', params: { id } });
