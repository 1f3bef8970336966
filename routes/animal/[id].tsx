import { Stack, useLocalSearchParams } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { giveTag, markRegistered } from '@/lib/herd/breeding/birthTags';
import { detailLines, gainLine, needsTag, readAnimal, showsBreeding } from '@/lib/herd/register/animalPage';
import { groupsFor, UNGROUPED } from '@/lib/herd/register/register';
import { animalLabel, setAnimalGroup, setFemaleType, setMaleType } from '@/lib/store/herd/animals';
import { BULL_MONTHS } from '@/lib/store/herd/deadlines';
import { BreedingCard } from '@/ui/herd/animal/BreedingCard';
import { MarkCard } from '@/ui/herd/animal/MarkCard';
import { MistakeLine } from '@/ui/herd/animal/MistakeLine';
import { PassportCard } from '@/ui/herd/animal/PassportCard';
import { TagCard } from '@/ui/herd/animal/TagCard';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Loaded } from '@/ui/kit/Loaded';
import { named } from '@/ui/kit/named';
import { Screen } from '@/ui/kit/Screen';
import { TagBadge } from '@/ui/kit/TagBadge';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { takeOut, trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

type Shown = NonNullable<Awaited<ReturnType<typeof readAnimal>>>;

export default function AnimalDetail() {
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  const records = useRecords(readAnimal, id);
  return (
    <Screen style={styles.page}>
      <Loaded records={records}>{(shown) => (shown ? <Animal {...shown} /> : <Unknown />)}</Loaded>
    </Screen>
  );
}

/** Where a notice or another screen leads to an animal that this phone doesn't have. */
const Unknown = () => (
  <Card>
    <Body>This animal isn’t on this phone. It may still be on its way, or was deleted on another phone.</Body>
  </Card>
);

function Animal({ animal, events, gain, passport, mistakes, breeding }: Shown) {
  const { id, species, sex, tag, groupName } = animal;
  const isCattle = species === 'cattle';
  const { cattleRegister: register } = usePack().livestock;
  return (
    <>
      <Stack.Screen options={{ title: animalLabel(animal) }} />
      <View style={[styles.head, !!tag && styles.wrap]}>
        <TagBadge text={animalLabel(animal)} size="l" style={styles.badge} />
        <IconDisc name={isCattle ? 'cow' : 'sheep'} size={64} />
      </View>
      <Card>
        <Heading>Details</Heading>
        {detailLines(animal).map((line) => (
          <Body key={line}>{line}</Body>
        ))}
        {gain && <Body style={styles.bold}>{gainLine(gain)}</Body>}
        <MistakeLine animal={animal} mistakes={mistakes} />
      </Card>
      {needsTag(animal) && (
        <TagCard
          animal={animal}
          isOwed={!!passport?.missing}
          onSave={(typed) => takeOut(() => giveTag(animal, typed))}
        />
      )}
      {isCattle && sex === 'male' && (
        <MarkCard
          label="Bull or steer?"
          why={`${register} only tells us "male". It matters: a bull kept for meat has to be away by ${BULL_MONTHS} months to make the spec, and a steer doesn't.`}
          options={MALES}
          value={animal.maleType}
          onPress={(kind) => trySave(() => setMaleType(id, kind))}
        />
      )}
      {isCattle && sex === 'female' && (
        <MarkCard
          label="Cow or heifer?"
          why={`${register} only tells us "female". Record a birth against her and she becomes a cow by herself.`}
          options={FEMALES}
          value={animal.femaleType}
          onPress={(kind) => trySave(() => setFemaleType(id, kind))}
        />
      )}
      <Card>
        <ChipRow
          label="Group"
          options={[...groupsFor([animal]), UNGROUPED].map(named)}
          value={groupName || UNGROUPED}
          onPress={(name) => trySave(() => setAnimalGroup(id, name === UNGROUPED ? null : name))}
        />
      </Card>
      {passport && (
        <PassportCard animal={animal} passport={passport} onApplied={() => takeOut(() => markRegistered(animal))} />
      )}
      {breeding.status && showsBreeding(animal, breeding.records) && (
        <BreedingCard status={breeding.status} records={breeding.records} />
      )}
      {events.length > 0 && <Heading style={styles.history}>History</Heading>}
      {events.map((event) => (
        <Card key={event.id}>
          <Body style={styles.bold}>{event.details}</Body>
          <Body>{event.happenedAt}</Body>
        </Card>
      ))}
    </>
  );
}

const MALES = [
  { key: 'bull', label: 'Bull' },
  { key: 'steer', label: 'Steer' },
] as const;
const FEMALES = [
  { key: 'cow', label: 'Cow' },
  { key: 'heifer', label: 'Heifer' },
] as const;

const styles = StyleSheet.create({
  page: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  // A tag's number stays on one line.
  wrap: { flexWrap: 'wrap' },
  badge: { flexShrink: 1 },
  bold: { fontWeight: '700', color: colors.ink },
  history: { marginTop: 8 },
});
