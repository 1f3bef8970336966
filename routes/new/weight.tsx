import { openSession } from '@/lib/weighing/session/runSession';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useOnReturn } from '@/ui/useRecords';
import { WeighSession } from '@/ui/weighing/session/WeighSession';

/** The weights of a run of animals on one day. */
export default function Weight() {
  const opened = useOnReturn(openSession);
  if (opened.data) return <WeighSession first={opened.data} />;
  return (
    <Screen>
      <Missing {...opened} />
    </Screen>
  );
}
