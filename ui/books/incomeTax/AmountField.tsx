import { AMOUNTS } from '@/lib/books/incomeTax/yearEndSteps';
import { Field } from '@/ui/kit/Field';
import type { YearEnd } from './useYearEnd';

type Props = { field: keyof typeof AMOUNTS; placeholder: string; yearEnd: YearEnd };

/** Takes one of the farmer's own amounts. */
export const AmountField = ({ field, placeholder, yearEnd: { answers, answer } }: Props) => (
  <Field
    label={AMOUNTS[field]}
    placeholder={placeholder}
    keyboardType="numbers-and-punctuation"
    value={answers[field]}
    onChangeText={(typed) => answer({ [field]: typed })}
  />
);
