import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { tagPlaceholder } from '@/lib/base/tags';
import { isSure } from '@/lib/device/dialogs';
import { correctBirth, takeBackBirth, type BirthFacts } from '@/lib/herd/breeding/wrongBirth';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { DateField } from '@/ui/kit/DateField';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';
import { MistakeCard } from './MistakeCard';

type Props = {
  animal: AnimalRecord;
  /** Its arrival was recorded here. */
  hasArrived: boolean;
  /** Its birth can be taken back. */
  mayNotBe: boolean;
};

const SEXES = [
  { key: 'female', label: 'Heifer' },
  { key: 'male', label: 'Bull' },
] as const;

/** Puts right what was written down of an animal's birth or arrival, or takes it back. */
export function BirthCard({ animal, hasArrived, mayNotBe }: Props) {
  const [facts, setFacts] = useState<BirthFacts | null>(null);
  const { tag, damTag, sex, dob } = animal;
  const { cattleRegister: register } = usePack().livestock;
  const change = (changed: Partial<BirthFacts>) => setFacts((was) => was && { ...was, ...changed });

  const putRight = async () => {
    if (facts && (await trySave(() => correctBirth(animal, facts)))) setFacts(null);
  };
  const takeBack = async () => {
    const question = `${animalLabel(animal)} comes off your register, as if it had never been there.`;
    if (!(await isSure('No such calf?', question, 'Take it off'))) return;
    if (await trySave(() => takeBackBirth(animal))) router.back();
  };

  return (
    <>
      <Card style={styles.card}>
        <LinkLine
          title="Something wrong here?"
          open={!!facts}
          onPress={() => setFacts(facts ? null : { tag, damTag: damTag ?? '', sex, dob: dob ?? '' })}
        />
        {facts && (
          <>
            <ChipRow
              label="Heifer or bull?"
              options={SEXES}
              value={facts.sex}
              onPress={(key) => change({ sex: key })}
            />
            <DateField past label="Date of birth" value={facts.dob} onChange={(day) => change({ dob: day })} />
            {!!tag && (
              <TagField
                label="Its tag"
                placeholder={tagPlaceholder()}
                value={facts.tag}
                onChange={(typed) => change({ tag: typed })}
              />
            )}
            {!!damTag && (
              <TagField
                label="Its mother’s tag"
                placeholder={tagPlaceholder()}
                value={facts.damTag ?? ''}
                onChange={(typed) => change({ damTag: typed })}
              />
            )}
            <Body>If {register} has it as it was, put it right there, too.</Body>
            <BigButton title="Put it right" onPress={putRight} />
            {mayNotBe && <BigButton title="Recorded by mistake" variant="ghost" onPress={takeBack} />}
          </>
        )}
      </Card>
      {facts && hasArrived && <MistakeCard animal={animal} />}
    </>
  );
}

const styles = StyleSheet.create({ card: { gap: 10 } });
