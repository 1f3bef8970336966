import { colors, radius, touch } from '@/ui/theme';

/** What lies over the map looks like this: white, so that it reads on any ground. */
export const overMap = {
  minHeight: touch.min,
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: colors.edge,
  borderRadius: radius.control,
} as const;

/** In a wide window it all keeps to one side, and the map goes on beside it. */
export const atSide = { width: '100%', maxWidth: 560 } as const;
