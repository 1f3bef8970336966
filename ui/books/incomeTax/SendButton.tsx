import { BigButton } from '@/ui/kit/BigButton';
import type { Running } from './useRunning';

type Props = {
  title: string;
  /** What it says while its work runs. */
  busyTitle?: string;
  name: string;
  running: Running;
  /** It can't be pressed yet. */
  off?: boolean;
  variant?: 'primary' | 'ghost';
  onPress: () => unknown;
};

/** A button that tells HMRC something, or asks it. While anything is under way, nothing else can begin. */
export const SendButton = ({
  title,
  busyTitle = 'Sending…',
  name,
  running,
  off,
  variant = 'ghost',
  onPress,
}: Props) => (
  <BigButton
    title={running.isRunning(name) ? busyTitle : title}
    variant={variant}
    off={off}
    disabled={running.busy}
    onPress={onPress}
  />
);
