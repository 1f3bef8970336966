import { connect, savedScale, wifiAvailable, type FoundScale, type ScaleState } from '@/lib/weighing/scales/scaleLink';
import { signalWord } from '@/lib/weighing/scales/scaleWords';
import { BigButton } from '@/ui/kit/BigButton';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { Hint } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';
import { WifiCard } from './WifiCard';

type Props = {
  status: ScaleState['status'];
  found?: readonly FoundScale[];
  onFind: () => Promise<void>;
};

/** The ways to a scale: the last one again, one that Bluetooth hears, or a weigh head on Wi-Fi. */
export function FindScales({ status, found, onFind }: Props) {
  const { data: saved, loaded, failed } = useRecords(savedScale);
  if (!loaded && !failed) return null; // its button would push the others from under a thumb
  const scanning = status === 'scanning';
  return (
    <>
      {saved && <BigButton title={`Connect to ${saved.name}`} onPress={() => connect(saved.id, saved.name)} />}
      <BigButton
        title={scanning ? 'Looking…' : 'Find scales'}
        variant={saved ? 'ghost' : 'primary'}
        disabled={scanning}
        onPress={() => void onFind()}
      />
      {found?.length === 0 && status === 'idle' && <Hint>No scales found.</Hint>}
      <Settling moved={found?.map(({ id }) => id).join()} style={{ gap: 10 }}>
        {found?.map(({ id, name, rssi }) => (
          <Row
            key={id}
            card
            title={name}
            sub={`Signal ${signalWord(rssi)}`}
            value="Connect ›"
            onPress={() => connect(id, name)}
          />
        ))}
      </Settling>
      {wifiAvailable && <WifiCard busy={scanning || status === 'connecting'} />}
    </>
  );
}
