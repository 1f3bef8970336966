import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Stands beside figures that were worked out though this phone couldn't send its records first. */
export const LacksNewest = () => (
  <Body style={{ color: colors.twine }}>
    This phone's newest records may be missing from these figures: they couldn't be sent to the farm's backup just now.
  </Body>
);
