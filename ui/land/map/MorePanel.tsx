import { router } from 'expo-router';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { usePack } from '@/ui/useRegion';
import { Panel, PanelPage } from './Panel';

type Props = {
  /** The farm map's PDF is being made. */
  making: boolean;
  onMake: () => unknown;
  /** Saves the map for places without signal. */
  onKeep: () => unknown;
  onClose: () => void;
};

/** What else can be done with the map. */
export const MorePanel = ({ making, onMake, onKeep, onClose }: Props) => (
  <Panel title="More" onClose={onClose}>
    <PanelPage>
      <ListCard>
        <Row
          icon="signpost"
          title="Measure"
          sub="A hedge, a fence line, a distance"
          onPress={() => router.push({ pathname: '/field-draw', params: { mode: 'line' } })}
        />
        <Row
          icon="document"
          title={making ? 'Making it…' : 'Farm map PDF'}
          sub={`For ${usePack().livestock.assurance.name}: fields, water, spreading`}
          onPress={onMake}
        />
        <Row icon="cloud" title="Save the map for no signal" sub="Downloads the map round your farm" onPress={onKeep} />
        <Row
          icon="import"
          title="Bring in my fields"
          sub={usePack().features.rpaImport ? 'From the RPA, or a Rural Payments file' : 'From your fields file'}
          onPress={() => router.push('/field-import')}
        />
      </ListCard>
    </PanelPage>
  </Panel>
);
