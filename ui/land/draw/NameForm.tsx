import { measured, type Drawing, type Job } from '@/lib/land/draw/drawing';
import { sizeOf } from '@/lib/land/draw/drawingWords';
import type { Naming } from '@/lib/land/draw/drawnSaves';
import { lengthText } from '@/lib/store/land/areaUnit';
import { BUILDING_TYPES, buildingTypeOf } from '@/lib/store/land/buildings';
import { LAND_USES } from '@/lib/store/land/fields';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Body, Heading } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

type Props = { job: Job; drawing: Drawing; form: Form<Naming>; onSave: () => unknown; onBack: () => void };

/** Asks what a new field or building is called, and what it is for. */
export function NameForm({ job, drawing, form: { answers, picked, typed }, onSave, onBack }: Props) {
  const { perimeterM } = measured(job, drawing);
  const { unit, store, housing } = buildingTypeOf(answers.buildingType);
  const name = { autoFocus: true, autoCapitalize: 'words', autoCorrect: false, ...typed('name') } as const;
  return (
    <>
      <Heading>{sizeOf(job, drawing)}</Heading>
      <Body>{`Boundary ${lengthText(perimeterM)}`}</Body>
      {job.building ? (
        <>
          <Field label="What do you call it?" placeholder="Big shed" {...name} />
          <Chips options={BUILDING_TYPES} {...picked('buildingType')} />
          {unit && (
            <Field
              label={`How much it holds (${unit})`}
              placeholder={store === 'slurry' ? '1200' : housing && '60'}
              inputMode="decimal"
              {...typed('capacity')}
            />
          )}
        </>
      ) : (
        <>
          <Field label="What's the field called?" placeholder="Top Field" {...name} />
          <Chips options={LAND_USES} {...picked('landUse')} />
        </>
      )}
      <BigButton title={job.building ? 'Save it' : 'Save the field'} onPress={onSave} />
      <BigButton title="Back to the map" variant="ghost" onPress={onBack} />
    </>
  );
}
