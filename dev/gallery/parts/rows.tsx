import { useState } from 'react';
import { View } from 'react-native';
import { later, Part } from '@/dev/gallery/Part';
import { HubRow } from '@/ui/kit/HubRow';
import { IconDisc } from '@/ui/kit/IconDisc';
import { ListBox } from '@/ui/kit/ListBox';
import { ListCard } from '@/ui/kit/ListCard';
import { useFew } from '@/ui/kit/pieces';
import { Row, RowArrow } from '@/ui/kit/Row';
import { Section } from '@/ui/kit/Section';
import { Summary } from '@/ui/kit/Summary';
import { TagNo } from '@/ui/kit/TagNo';
import { Body } from '@/ui/kit/text';

/** What `useRecords` gives once it has read three animals. */
export const TAGS = {
  data: ['UK123456700001', 'UK123456700002', 'UK123456700003'].map((id) => ({ id })),
  loaded: true,
  failed: false,
  reload: async () => true,
};

export function Rows() {
  const [picked, setPicked] = useState(['UK123456700002']);
  const [open, setOpen] = useState(true);
  const [innerOpen, setInnerOpen] = useState(false);
  const few = useFew('gallery');
  const toggle = (id: string) =>
    setPicked(picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id]);
  const lines = Array.from({ length: 40 }, (_, i) => i + 1);
  return (
    <>
      <Part name="HubRow, Chevron">
        <HubRow icon="cow" title="Cattle" sub="12 calves without a passport" value="384" />
        <HubRow icon="fallen" title="Deaths" sub="Collector’s document missing" value="2" urgent />
        <HubRow icon="pound" title="Money owed to you" value="£12,345.60" />
        <HubRow icon="gate" title="Fields" />
      </Part>

      <Part name="Row, ListCard">
        <ListCard>
          <Row title="Low Pasture" sub="4.2 ha · grazed by 31 store cattle" value="12 days" chevron onPress={later} />
          <Row title="Harper Feeds" sub="Due 5 Mar" warning="No VAT on it" value="£12,345.60" urgent onPress={later} />
          <Row
            icon={<IconDisc name="syringe" level="amber" />}
            title={<TagNo tag="UK123456700001" />}
            sub={['Limousin X · cow · Breeding', '4 years 2 months']}
            onPress={later}
          />
          <Row title="40 ewes" sub="Nothing to press here" />
        </ListCard>
        <Row card icon="tractor" title="A row that is a card" sub="Serviced on 3 Mar" chevron onPress={later} />
      </Part>

      <Part name="RowArrow, ListBox">
        <ListBox records={TAGS} empty="None yet.">
          {({ id }) => (
            <Row
              title={<TagNo tag={id} />}
              sub="Limousin X · 4 years"
              picked={picked.includes(id)}
              onPress={() => toggle(id)}
              end={<RowArrow label={`Open ${id}`} onPress={later} />}
            />
          )}
        </ListBox>
      </Part>

      <Part name="Section">
        <View>
          <Section title="Movements" open={open} onToggle={() => setOpen(!open)}>
            <Body>Moved to Low Pasture on 3 Mar.</Body>
            <Section inner title="Earlier" open={innerOpen} onToggle={() => setInnerOpen(!innerOpen)}>
              <Body>Bought at market on 9 Jan.</Body>
            </Section>
          </Section>
        </View>
      </Part>

      <Part name="Summary">
        <Summary
          rows={[
            ['Animal', <TagNo key="tag" tag="UK123456700001" />],
            ['Medicine', 'Meloxicam, batch B1'],
            ['Clear for slaughter', '18 Mar'],
            ['Not given, so not shown', null],
          ]}
        />
      </Part>

      <Part name="pieces: the first 30 of a long section">
        <View>
          {few(lines, (line) => ({ key: String(line), draw: () => <Body>{line}</Body> }))
            .slice(-3)
            .map(({ key, draw }) => (
              <View key={key}>{draw()}</View>
            ))}
        </View>
      </Part>
    </>
  );
}
