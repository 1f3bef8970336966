import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { damFrom, readMothers, type BirthAnswers } from '@/lib/herd/breeding/birth';
import { giveDam } from '@/lib/herd/breeding/birthTags';
import type { Missing } from '@/lib/herd/register/animalPage';
import { setBreed, type AnimalRecord } from '@/lib/store/herd/animals';
import { DamTag } from '@/ui/herd/breeding/DamTag';
import { BreedPicker } from '@/ui/herd/BreedPicker';
import { useScanned } from '@/ui/herd/tags/useScanned';
import { BigButton } from '@/ui/kit/BigButton';
import { Body, Heading } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

type Props = { animal: AnimalRecord };

/** Takes what else a calf's registration needs and its birth didn't say. */
export const MissingDetails = ({ animal, missing: { dam, breed } }: Props & { missing: Missing }) =>
  (dam || breed) && (
    <View style={styles.parts}>
      {dam && <Dam animal={animal} />}
      {breed && <Breed animal={animal} />}
    </View>
  );

function Dam({ animal }: Props) {
  const [way, setWay] = useState<BirthAnswers['way']>(null);
  const [typed, setTyped] = useState('');
  const { data: mothers } = useRecords(readMothers);
  useScanned('dam', setTyped);
  const { damTag } = damFrom(typed, mothers ?? []);
  return (
    <View style={styles.part}>
      <Heading>Its mother</Heading>
      {!!animal.damTag && <Body>{`She’s down as ${animal.damTag}, which isn’t a whole tag number.`}</Body>}
      <DamTag way={way} onWay={setWay} tag={typed} onTag={setTyped} mothers={mothers} />
      {way && <BigButton title="Save her tag" off={!damTag} onPress={() => takeOut(() => giveDam(animal, damTag))} />}
    </View>
  );
}

function Breed({ animal }: Props) {
  const [breed, choose] = useState('');
  return (
    <View style={styles.part}>
      <Heading>Its breed</Heading>
      <BreedPicker species="cattle" value={breed} onChange={choose} />
      <BigButton
        title="Save the breed"
        off={!breed.trim()}
        onPress={() => takeOut(() => setBreed(animal.id, breed.trim()))}
      />
    </View>
  );
}

const styles = StyleSheet.create({ parts: { marginTop: 14, marginBottom: 8, gap: 22 }, part: { gap: 10 } });
