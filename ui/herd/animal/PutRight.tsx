import { StyleSheet, View } from 'react-native';
import { tagPlaceholder } from '@/lib/base/tags';
import { damFrom, readMothers } from '@/lib/herd/breeding/birth';
import { correctBirth, isCorrected, type BirthFacts } from '@/lib/herd/breeding/wrongBirth';
import type { Mistakes } from '@/lib/herd/register/animalPage';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { MotherPicks } from '@/ui/herd/breeding/MotherPicks';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { ChipRow } from '@/ui/kit/ChipRow';
import { DateField } from '@/ui/kit/DateField';
import { Body } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

type Props = {
  animal: AnimalRecord;
  facts: NonNullable<Mistakes['facts']>;
  /** What was changed. */
  edits: Partial<BirthFacts>;
  onEdit: (edit: Partial<BirthFacts>) => void;
  onDone: () => void;
};

const SEXES = [
  { key: 'female', label: 'Female' },
  { key: 'male', label: 'Male' },
] as const;

/** Puts right what was written down of an animal's birth or arrival. */
export function PutRight({ animal, facts, edits, onEdit, onDone }: Props) {
  const { cattleRegister, sheepRegister } = usePack().livestock;
  const { data: cows = [] } = useRecords(readMothers);
  const isCattle = animal.species === 'cattle';
  const mothers = isCattle ? cows : [];
  const { tag, damTag, sex, dob } = { ...animal, ...edits };

  const putRight = async () => {
    const dam = edits.damTag === undefined ? {} : { damTag: damFrom(edits.damTag, mothers).damTag };
    if (await trySave(() => correctBirth(animal, { ...edits, ...dam }))) onDone();
  };

  return (
    <View>
      <View style={styles.sex}>
        <ChipRow label="Female or male?" options={SEXES} value={sex} onPress={(key) => onEdit({ sex: key })} />
      </View>
      <DateField past label="Date of birth" value={dob} onChange={(day) => onEdit({ dob: day })} />
      {facts.tag && (
        <TagField
          label="Its tag"
          placeholder={tagPlaceholder()}
          value={tag}
          onChange={(typed) => onEdit({ tag: typed })}
        />
      )}
      {facts.damTag && (
        <TagField
          label="Its mother’s tag"
          placeholder={tagPlaceholder()}
          value={damTag ?? ''}
          onChange={(typed) => onEdit({ damTag: typed })}
        />
      )}
      {isCattle && edits.damTag !== undefined && (
        <MotherPicks typed={edits.damTag} mothers={mothers} onPick={(picked) => onEdit({ damTag: picked })} />
      )}
      <Body style={styles.register}>
        {`If ${isCattle ? cattleRegister : sheepRegister} has it wrong too, tell them.`}
      </Body>
      <BigButton title="Put it right" off={!isCorrected(animal, edits)} onPress={putRight} />
    </View>
  );
}

const styles = StyleSheet.create({ sex: { marginBottom: 18 }, register: { marginBottom: 14 } });
