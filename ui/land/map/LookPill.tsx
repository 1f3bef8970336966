import { fmtCount } from '@/lib/base/format';
import { StripLine } from './StripLine';
import type { Look } from './useNews';

type Props = Pick<Look, 'look' | 'fetching'> & { onPress: () => void };

/** What the assistant says of the farm today, in a line. */
export function LookPill({ look, fetching, onPress }: Props) {
  const none = fetching ? 'Tovo’s having a look…' : 'Tovo’s look at the farm';
  const title = look ? look.headline || `Tovo: ${fmtCount(look.items.length, 'thing')} today` : none;
  return <StripLine icon="tovo" title={title} onPress={onPress} />;
}
