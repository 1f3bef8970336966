import { build } from '@/lib/device/build';
import { disconnect, wifiAvailable } from '@/lib/weighing/scales/scaleLink';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Screen } from '@/ui/kit/Screen';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading } from '@/ui/kit/text';
import { FindScales } from '@/ui/weighing/scales/FindScales';
import { RawFrames } from '@/ui/weighing/scales/RawFrames';
import { ScaleCard } from '@/ui/weighing/scales/ScaleCard';
import { useScaleState, useScan } from '@/ui/weighing/scales/useScale';

/** Connects a weigh scale, and shows what stands on it. The connection outlives the screen. */
export default function Scales() {
  const state = useScaleState();
  const { found, find } = useScan();
  const connected = state.status === 'connected';
  if (build.osLevel === 'web' && !wifiAvailable) return <InBrowser />;
  return (
    <Screen style={{ gap: 14 }}>
      <ScaleCard state={state} />
      {/* The second of two quick taps on "Disconnect" would connect again. */}
      <Settling moved={connected} style={{ gap: 10 }}>
        {connected ? (
          <>
            <BigButton variant="ghost" title="Disconnect" onPress={disconnect} />
            <RawFrames />
          </>
        ) : (
          <FindScales status={state.status} found={found} onFind={find} />
        )}
      </Settling>
    </Screen>
  );
}

const InBrowser = () => (
  <Screen>
    <Card style={{ gap: 8 }}>
      <Heading>Scales</Heading>
      <Body>A browser can’t reach your scales. Connect them in the Tavrel app on your phone.</Body>
    </Card>
  </Screen>
);
