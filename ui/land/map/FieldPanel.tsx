import { router } from 'expo-router';
import { View } from 'react-native';
import type { LandNews } from '@/lib/land/map/landNews';
import type { Recorded } from '@/lib/land/map/mapRecords';
import { buildingLine, fieldLines } from '@/lib/land/map/placeWords';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import type { FieldRecord } from '@/lib/store/land/fields';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { Panel, PanelPage } from './Panel';

type Props = { recorded?: Recorded; onClose: () => void };
type FieldProps = Props & { field: FieldRecord; news: LandNews; lime: boolean };

/** The field that was picked on the map. */
export function FieldPanel({ field, news, recorded, lime, onClose }: FieldProps) {
  const { id, name } = field;
  const open = () => router.push({ pathname: '/field', params: { id } });
  return (
    <Panel title={name} onTitle={open} onClose={onClose}>
      <PanelPage>
        <View>
          {fieldLines(field, news, recorded, lime).map((line) => (
            <Body key={line}>{line}</Body>
          ))}
        </View>
        <Pair>
          <BigButton
            half
            title="Move stock here"
            onPress={() => router.push({ pathname: '/field-move', params: { to: id } })}
          />
          <BigButton
            half
            title="Send a job"
            onPress={() => router.push({ pathname: '/field-job', params: { fields: id } })}
          />
        </Pair>
        <LinkLine title={`Open ${name}`} onPress={open} />
      </PanelPage>
    </Panel>
  );
}

/** The building that was picked. */
export function BuildingPanel({ building, recorded, onClose }: Props & { building: FieldRecord }) {
  const { id, name } = building;
  const open = () => router.push({ pathname: '/building', params: { id } });
  return (
    <Panel title={name} onTitle={open} onClose={onClose}>
      <PanelPage>
        <Body>{buildingLine(building, recorded)}</Body>
        <Pair>
          {buildingTypeOf(building.buildingType).housing && (
            <BigButton
              half
              title="Move stock in"
              onPress={() => router.push({ pathname: '/field-move', params: { to: id } })}
            />
          )}
          <BigButton half variant="ghost" title={`Open ${name}`} onPress={open} />
        </Pair>
      </PanelPage>
    </Panel>
  );
}
