import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { isDay } from '@/lib/base/days';
import { readCount } from '@/lib/base/readNumber';
import type { RegionPack } from '@/lib/base/regions';
import { tagPlaceholder } from '@/lib/base/tags';
import { untilDay } from '@/lib/base/untilDay';
import { mothersFitting, type BirthAnswers } from '@/lib/herd/breeding/birth';
import { whyNotCalfs, whyNotMothers } from '@/lib/herd/breeding/birthTags';
import { breedName } from '@/lib/herd/breeds';
import { registration } from '@/lib/herd/register/registration';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { NewBirth } from '@/lib/store/herd/births';
import { BreedPicker } from '@/ui/herd/BreedPicker';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Body, Label } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { DamTag } from './DamTag';

type Props = Form<BirthAnswers> & {
  /** The calf as it would be saved. */
  birth: NewBirth;
  /** The whole register, and the mothers on it; none until they are read. */
  animals?: readonly AnimalRecord[];
  mothers?: readonly AnimalRecord[];
  region: RegionPack;
};

const KINDS = [
  { key: 'cattle', label: 'Calf' },
  { key: 'sheep', label: 'Lamb' },
] as const;

const SEXES = [
  { key: 'female', label: 'Heifer' },
  { key: 'male', label: 'Bull' },
] as const;

/** The questions about a birth. */
export const birthSteps = (props: Props): WizardStep[] => [
  {
    key: 'kind',
    title: 'Calf or lamb?',
    body: (
      <Choice
        options={KINDS}
        value={props.answers.species}
        onChange={(species) => props.answer({ species, lambBreed: '' })}
      />
    ),
  },
  ...(props.answers.species === 'cattle' ? calfSteps(props) : [lambsStep(props)]),
];

const lambsStep = ({ answers: { lambs, dob }, picked, typed }: Props): WizardStep => ({
  key: 'lambs',
  title: 'How many lambs?',
  hint: 'They go into Lambs on Your flock.',
  ready: readCount(lambs) > 0 && isDay(dob),
  missing: 'Put in how many, and the date like 2026-10-05.',
  body: (
    <>
      <Field label="How many lambs" placeholder="2" keyboardType="number-pad" {...typed('lambs')} />
      <DateField past label="Date born" {...picked('dob')} />
      <Label>Breed</Label>
      <BreedPicker species="sheep" {...picked('lambBreed')} />
    </>
  ),
});

const calfSteps = ({ answers, answer, picked, birth, animals = [], mothers, region }: Props): WizardStep[] => {
  const { clock, needsBreed } = registration(region);
  const { passportDays: days } = region.livestock;
  const several = mothersFitting(answers.damTag, mothers ?? []).length > 1;
  const notMothers = whyNotMothers(birth, animals);
  const notCalfs = whyNotCalfs(birth, animals);
  return [
    {
      key: 'sex',
      title: 'Heifer or bull?',
      body: <Choice options={SEXES} {...picked('sex')} />,
    },
    {
      key: 'dam',
      title: "Mother's tag",
      hint: answers.way ? null : 'How are you reading her tag?',
      ready: !!birth.damTag && !several && !notMothers,
      missing: several ? 'Several cows have that in their tag. Tap hers.' : (notMothers ?? "The dam's tag is needed."),
      body: (
        <DamTag
          way={answers.way}
          onWay={(way) => answer({ way })}
          tag={answers.damTag}
          onTag={(damTag) => answer({ damTag })}
          mothers={mothers}
        />
      ),
    },
    {
      key: 'sire',
      title: "The sire's breed?",
      hint: birth.breed ? `The calf goes down as ${breedName(birth.breed)}.` : `Tap one. ${needsBreed}`,
      body: <BreedPicker pureOnly species="cattle" {...picked('sire')} />,
    },
    {
      key: 'tag',
      title: "Calf's tag",
      hint: `If it's tagged yet. If not, leave it — the ${days}-day ${clock} starts anyway.`,
      ready: !notCalfs,
      missing: notCalfs,
      body: (
        <>
          <TagField autoFocus label="New tag number" placeholder={tagPlaceholder()} {...picked('calfTag')} />
          <BigButton
            title={region.features.passports ? 'Scan the tag or passport' : 'Scan the tag'}
            variant="ghost"
            onPress={() => router.push('/scan?field=calf')}
          />
        </>
      ),
    },
    {
      key: 'when',
      title: 'When was it born?',
      ...untilDay(answers.dob),
      body: <DateField past label="Date of birth" {...picked('dob')} />,
    },
    {
      key: 'check',
      title: 'Check and save',
      body: (
        <>
          <Summary
            rows={[
              ['Calf', SEXES.find(({ key }) => key === answers.sex)?.label],
              ['Sire', answers.sire ? breedName(answers.sire) : 'Not said'],
              ['Calf’s breed', birth.breed ? breedName(birth.breed) : 'Not said'],
              ['Mother', birth.damTag],
              ['Its tag', birth.calfTag || 'Not tagged yet'],
              ['Born', birth.dob],
            ]}
          />
          <Body style={styles.clock}>
            {`The ${days}-day ${clock} starts from this date — it sits on Home until it's done.`}
          </Body>
        </>
      ),
    },
  ];
};

const styles = StyleSheet.create({ clock: { marginTop: 14 } });
