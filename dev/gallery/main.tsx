import {
  createNavigatorFactory,
  NavigationContainer,
  StackRouter,
  useNavigationBuilder,
} from 'expo-router/react-navigation';
import { useState, type ReactNode } from 'react';
import { AppRegistry, StyleSheet, View } from 'react-native';
import { Icon, ICON_NAMES } from '@/ui/icons';
import { ActionTile } from '@/ui/kit/ActionTile';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { ChipRow } from '@/ui/kit/ChipRow';
import { Chips } from '@/ui/kit/Chips';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Dialogs } from '@/ui/kit/Dialogs';
import { Empty } from '@/ui/kit/Empty';
import { Field } from '@/ui/kit/Field';
import { Figure } from '@/ui/kit/Figure';
import { HubRow } from '@/ui/kit/HubRow';
import { IconDisc, LEVEL } from '@/ui/kit/IconDisc';
import { ListBox } from '@/ui/kit/ListBox';
import { ListCard } from '@/ui/kit/ListCard';
import { named } from '@/ui/kit/named';
import { QrCode } from '@/ui/kit/QrCode';
import { Row, RowArrow } from '@/ui/kit/Row';
import { SearchBox } from '@/ui/kit/SearchBox';
import { Section } from '@/ui/kit/Section';
import { SignaturePad, type Stroke } from '@/ui/kit/SignaturePad';
import { Steps } from '@/ui/kit/Steps';
import { TagBadge } from '@/ui/kit/TagBadge';
import { TagNo } from '@/ui/kit/TagNo';
import { BigNumber, Body, Heading, Label, Mono, Slab, Text, TextInput } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

const Part = ({ name, children }: { name: string; children: ReactNode }) => (
  <View style={styles.part}>
    <Mono style={styles.name}>{name}</Mono>
    {children}
  </View>
);

const later = () => new Promise((done) => setTimeout(done, 2000));

const TAGS = {
  data: ['UK123456700001', 'UK123456700002', 'UK123456700003'].map((id) => ({ id })),
  loaded: true,
  failed: false,
  reload: async () => true,
};

function Gallery() {
  const [sex, setSex] = useState('f');
  const [kinds, setKinds] = useState(['calf']);
  const [day, setDay] = useState('2025-03-01');
  const [open, setOpen] = useState(true);
  const [strokes, setStrokes] = useState<Stroke[]>([]);
  const [presses, setPresses] = useState(0);
  const [picked, setPicked] = useState(['UK123456700002']);
  const [search, setSearch] = useState('');
  const [group, setGroup] = useState('Finishers');

  return (
    <View style={styles.page}>
      <Part name="Text">
        <Text>Text: 24 ewes to bring in</Text>
        <Body>Body: the vet comes on Tuesday, and the cattle must be in the pen by nine o’clock.</Body>
        <Label>Label: Date of birth</Label>
        <Mono>Mono: 07:45</Mono>
        <Heading>Heading: Suckler cows</Heading>
        <Slab>£12,345.60</Slab>
        <BigNumber>1,284</BigNumber>
        <Figure>−£12,345,678</Figure>
      </Part>

      <Part name="TagNo, TagBadge">
        <Card style={styles.gap}>
          <TagNo tag="UK 123456 700001" />
          <TagNo tag="uk0123456 00042" size="l" />
          <TagNo tag="UK123456700001" size="l" />
          <TagNo tag="IE 15 1234567 8901" />
          <View style={styles.row}>
            <IconDisc name="cow" />
            <View style={styles.fill}>
              <TagNo tag="UK123456700001" />
            </View>
            <Mono>Limousin X</Mono>
          </View>
          <TagBadge text="tav-7k2m" />
          <TagBadge text="700001" size="l" />
        </Card>
      </Part>

      <Part name="BigButton">
        <View style={styles.gap}>
          <BigButton
            title={`Pressed ${presses} times (2 seconds each)`}
            onPress={() => {
              setPresses((n) => n + 1);
              return later();
            }}
          />
          <BigButton title="Not now" variant="ghost" />
          <BigButton title="Saving…" disabled />
          <BigButton title="Send the movement to the register and print the document for the lorry" />
        </View>
      </Part>

      <Part name="ActionTile">
        <View style={styles.tiles}>
          <ActionTile icon="record" title="Birth" sub="Calf or lambs" />
          <ActionTile icon="syringe" title="Treatment" sub="Medicine, dose, withdrawal" />
          <ActionTile icon="wheelbarrow" title="Contractor job" disabled />
        </View>
      </Part>

      <Part name="HubRow, Chevron">
        <View style={styles.gap}>
          <HubRow icon="cow" title="Cattle" sub="12 calves without a passport" value="384" />
          <HubRow icon="fallen" title="Deaths" sub="Collector’s document missing" value="2" urgent />
          <HubRow icon="pound" title="Money owed to you" value="£12,345.60" />
          <HubRow icon="gate" title="Fields" />
          <Chevron color={colors.twine} />
        </View>
      </Part>

      <Part name="Row, RowArrow, ListCard, ListBox">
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
        <ListBox records={TAGS} empty="None yet.">
          {({ id }) => (
            <Row
              title={<TagNo tag={id} />}
              sub="Limousin X · 4 years"
              picked={picked.includes(id)}
              onPress={() => setPicked(picked.includes(id) ? picked.filter((one) => one !== id) : [...picked, id])}
              end={<RowArrow label={`Open ${id}`} onPress={later} />}
            />
          )}
        </ListBox>
      </Part>

      <Part name="ChipRow, SearchBox">
        <SearchBox placeholder="Search 14 by tag or breed" value={search} onChangeText={setSearch} />
        <ChipRow
          scroll
          label="Group"
          options={['Calf', 'Youngstock', 'Store cattle', 'Finishers', 'Breeding'].map(named)}
          value={group}
          onPress={setGroup}
        />
      </Part>

      <Part name="Field, TextInput, Choice, Chips">
        <Field label="Ear tag" placeholder="UK 123456 700001" />
        <Field label="Notes" multiline style={styles.notes} defaultValue="Found by the gate, lame on the near fore." />
        <TextInput aria-label="Search" placeholder="Search" style={styles.search} />
        <Choice
          options={[
            { key: 'f', label: 'Heifer' },
            { key: 'm', label: 'Bull' },
            { key: 's', label: 'Steer' },
          ]}
          value={sex}
          onChange={setSex}
        />
        <Chips
          multi
          options={[
            { key: 'calf', label: 'Calves' },
            { key: 'store', label: 'Store cattle' },
            { key: 'finisher', label: 'Finishers' },
            { key: 'breeding', label: 'Breeding' },
          ]}
          value={kinds}
          onChange={(key) => setKinds(kinds.includes(key) ? kinds.filter((kind) => kind !== key) : [...kinds, key])}
        />
        <DateField label="Date of birth" value={day} onChange={setDay} />
      </Part>

      <Part name="Section, Empty">
        <Section title="Movements" open={open} onToggle={() => setOpen(!open)}>
          <Body>Moved to Low Pasture on 3 Mar.</Body>
        </Section>
        <Empty icon="sheep">No sheep yet. Add the first with Record.</Empty>
      </Part>

      <Part name="QrCode, SignaturePad">
        <QrCode value="https://example.com/join/TAV-7K2M" />
        <SignaturePad value={strokes} onChange={setStrokes} />
      </Part>

      <Part name="Steps">
        <View style={styles.steps}>
          <Steps
            steps={[
              {
                key: 'who',
                title: 'Which animal?',
                hint: 'Scan its tag, or type the last digits.',
                body: <Body>…</Body>,
              },
              {
                key: 'when',
                title: 'When was it?',
                body: <Body>…</Body>,
                ready: false,
                missing: 'Choose a day first.',
              },
            ]}
            onSave={later}
          />
        </View>
      </Part>

      <Part name="IconDisc">
        <View style={styles.tiles}>
          {(Object.keys(LEVEL) as (keyof typeof LEVEL)[]).map((level) => (
            <IconDisc key={level} name="clock" level={level} />
          ))}
          <IconDisc name="envelope" urgent size={44} />
          <IconDisc name="mic" dark size={56} />
          <IconDisc name="tovo" dark urgent size={80} />
        </View>
      </Part>

      <Part name={`Icon: ${ICON_NAMES.length}`}>
        <View style={styles.icons}>
          {ICON_NAMES.map((name) => (
            <View key={name} style={styles.icon}>
              <View style={styles.row}>
                <Icon name={name} />
                <Icon name={name} size={48} />
              </View>
              <Mono style={styles.iconName}>{name}</Mono>
            </View>
          ))}
        </View>
      </Part>
      <Dialogs />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { padding: 20, gap: 30, maxWidth: 680, width: '100%', alignSelf: 'center' },
  part: { gap: 8 },
  name: { color: colors.flint },
  gap: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  fill: { flex: 1 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  notes: { minHeight: 100, paddingTop: 14 },
  search: {
    minHeight: 54,
    paddingHorizontal: 16,
    marginBottom: 18,
    backgroundColor: colors.surface,
    fontWeight: '700',
  },
  steps: { height: 480 },
  icons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  icon: { width: 104, padding: 8, gap: 4, backgroundColor: colors.surface },
  iconName: { fontSize: 11 },
});

/** `Steps` asks the navigation for the way back, so the page is a screen. */
const Pages = createNavigatorFactory(function Page({ children }: { children: ReactNode }) {
  const { state, descriptors, NavigationContent } = useNavigationBuilder(StackRouter, { children });
  return <NavigationContent>{descriptors[state.routes[0]!.key]!.render()}</NavigationContent>;
})();
const App = () => (
  <NavigationContainer>
    <Pages.Navigator>
      <Pages.Screen name="gallery" component={Gallery} />
    </Pages.Navigator>
  </NavigationContainer>
);

AppRegistry.registerComponent('gallery', () => App);
AppRegistry.runApplication('gallery', { rootTag: document.getElementById('root') });
