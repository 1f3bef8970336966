import { openLink } from '@/lib/device/links';
import { BCMS_OFFICE } from '@/lib/herd/filing/agent';
import { BigButton } from '@/ui/kit/BigButton';

/** For what only their office can settle. */
export const RingBcms = () => (
  <BigButton variant="ghost" title="Ring BCMS — 0345 050 1234" onPress={() => openLink(BCMS_OFFICE)} />
);
