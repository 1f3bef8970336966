import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import type { LandNews } from '@/lib/land/map/landNews';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';
import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { Settling } from '@/ui/kit/Settling';
import type { Records } from '@/ui/useRecords';
import { BuildingPanel, FieldPanel } from './FieldPanel';
import { FieldsPanel } from './FieldsPanel';
import { JobsPanel } from './JobsPanel';
import { LookPanel } from './LookPanel';
import { MorePanel } from './MorePanel';
import { NoFieldsPanel } from './NoFieldsPanel';
import { Panel, PanelPage } from './Panel';
import { StockPanel } from './StockPanel';
import type { Front } from './useFront';
import type { Look } from './useNews';

type Props = {
  ref: Ref<View>;
  front: Front;
  land: Land;
  records: Records<Recorded>;
  news: LandNews;
  /** Whether the field in front also tells of its lime. */
  lime: boolean;
  onShow: (place: FieldRecord) => void;
  look: Look;
  /** What the panel "More" does. */
  more: { making: boolean; onMake: () => unknown; onKeep: () => unknown };
};

/** The panel over the map's lower part, if there is one. */
export function MapPanel({ ref, front, ...rest }: Props) {
  const name = front.place?.id ?? front.panel;
  if (rest.land.fields.length && !name) return null;
  return (
    <View ref={ref} style={styles.bottom}>
      <Settling moved={name}>
        <Content front={front} {...rest} />
      </Settling>
    </View>
  );
}

function Content({ front, land, records, news, lime, onShow, look, more }: Omit<Props, 'ref'>) {
  const { place, panel } = front;
  const onClose = () => front.show(null);
  const recorded = records.coming ? undefined : records.data; // what is still to come isn't missing
  const places = [...land.fields, ...land.buildings];
  if (!land.fields.length) return <NoFieldsPanel coming={records.coming} />;
  if (place && isBuilding(place)) return <BuildingPanel building={place} recorded={recorded} onClose={onClose} />;
  if (place) return <FieldPanel field={place} news={news} recorded={recorded} lime={lime} onClose={onClose} />;
  if (panel === 'fields') {
    const pick = (picked: FieldRecord) => {
      front.pick(picked.id);
      onShow(picked);
    };
    return <FieldsPanel land={land} news={news} recorded={recorded} onPick={pick} onClose={onClose} />;
  }
  if (panel === 'stock') return <StockPanel land={land} records={records} onShow={onShow} onClose={onClose} />;
  if (panel === 'jobs') return <JobsPanel land={land} records={records} onClose={onClose} />;
  if (panel === 'more') return <MorePanel {...more} onClose={onClose} />;
  return (
    <Panel title="Tovo’s look at the farm" onClose={onClose}>
      <PanelPage>
        <LookPanel {...look} places={places} groups={recorded?.context.groups ?? []} onShow={onShow} />
      </PanelPage>
    </Panel>
  );
}

const styles = StyleSheet.create({
  bottom: { position: 'absolute', bottom: 0, left: 0, right: 0, pointerEvents: 'box-none' },
});
