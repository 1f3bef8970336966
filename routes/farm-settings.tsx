import { RemindersCard } from '@/ui/today/RemindersCard';
import { Unbuilt } from '@/ui/Unbuilt';

export default function FarmSettings() {
  return (
    <Unbuilt>
      <RemindersCard />
    </Unbuilt>
  );
}
