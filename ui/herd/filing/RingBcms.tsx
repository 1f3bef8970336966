import { openLink } from '@/lib/device/links';
import { BCMS_OFFICE, BCMS_OFFICE_LINE } from '@/lib/herd/filing/bcms';
import { BigButton } from '@/ui/kit/BigButton';

/** For what only their office can settle. */
export const RingBcms = () => (
  <BigButton
    variant="ghost"
    title={`Ring BCMS — ${BCMS_OFFICE}`}
    onPress={() => openLink(BCMS_OFFICE_LINE).catch(() => {})}
  />
);
