import { useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { isGroup, type TreatmentAnswers } from '@/lib/health/treatment';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { FlockGroupRecord } from '@/lib/store/herd/flock';
import { AnimalPicker } from '@/ui/herd/AnimalPicker';
import { Chips } from '@/ui/kit/Chips';
import { Choice } from '@/ui/kit/Choice';
import { Field } from '@/ui/kit/Field';
import { NoRows } from '@/ui/kit/NoRows';
import type { Form } from '@/ui/kit/useAnswers';
import type { Records } from '@/ui/useRecords';

export type Stock = {
  /** The animals on the farm. */
  herd: Records<readonly AnimalRecord[]>;
  groups: readonly FlockGroupRecord[];
};
type Props = Form<TreatmentAnswers> & Stock & { next?: ReactNode };

const WAYS = [
  { key: 'number', label: 'By number' },
  { key: 'tag', label: 'By tag' },
] as const;

/** Takes who had the medicine: animals one by one, or so many sheep of a group. */
export function TreatedAnimals(props: Props) {
  const { answers, answer, herd } = props;
  const isSheep = answers.medicine.species === 'sheep';
  const isTagged = isSheep && herd.data?.some(({ species }) => species === 'sheep');
  return (
    <>
      {isTagged && (
        <Choice
          options={WAYS}
          value={answers.byNumber ? 'number' : 'tag'}
          onChange={(way) => answer({ byNumber: way === 'number' })}
        />
      )}
      {isGroup(answers) ? <SheepGroup {...props} /> : <Picked {...props} />}
    </>
  );
}

function SheepGroup({ answers: { group }, answer, typed, groups }: Props) {
  return (
    <>
      <Chips
        options={groups.map(({ id, name, headCount }) => ({ key: id, label: `${name} · ${headCount}` }))}
        value={groups.filter(({ name }) => name === group.trim()).map(({ id }) => id)}
        onChange={(id) => {
          const { name, headCount } = groups.find((one) => one.id === id)!;
          answer({ group: name, heads: String(headCount) });
        }}
      />
      <Field label="Group" placeholder="Ewes" {...typed('group')} />
      <Field label="How many" placeholder="120" keyboardType="number-pad" {...typed('heads')} />
    </>
  );
}

function Picked({ answers: { medicine, animals }, answer, herd, next }: Props) {
  const { species } = medicine;
  const here = useMemo(() => (herd.data ?? []).filter((one) => one.species === species), [herd.data, species]);
  const ids = useMemo(() => new Set(here.map(({ id }) => id)), [here]);
  // One that was picked has had the medicine, whatever another phone says became of it since.
  const gone = animals.filter(({ id }) => !ids.has(id));
  const onOffer = gone.length ? [...here, ...gone] : here;
  if (!onOffer.length)
    return (
      <View style={styles.none}>
        <NoRows records={herd}>{`No ${species} on the farm yet.`}</NoRows>
        {next}
      </View>
    );
  return (
    <AnimalPicker
      animals={onOffer}
      chosen={new Set(animals.map(({ id }) => id))}
      onChange={(chosen) => answer({ animals: onOffer.filter(({ id }) => chosen.has(id)) })}
      passports={species === 'cattle'}
      action={next}
    />
  );
}

const styles = StyleSheet.create({ none: { gap: 14 } });
