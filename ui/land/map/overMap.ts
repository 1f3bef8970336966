import { colors, radius, touch } from '@/ui/theme';

/** What lies over the map looks like this: white, so that it reads on any ground. */
export const overMap = {
  minHeight: touch.min,
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: colors.edge,
  borderRadius: radius.control,
} as const;
