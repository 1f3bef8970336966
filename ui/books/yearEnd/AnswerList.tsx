import type { ReactNode } from 'react';
import { LISTS, type AnswerRow, type ListName } from '@/lib/books/yearEnd/packForm';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { LinkLine } from '@/ui/kit/LinkLine';
import { signedPad } from '@/ui/kit/signedPad';
import { AnswerCard } from './AnswerCard';

type Props = {
  list: ListName;
  rows: readonly AnswerRow[];
  onChange: (rows: AnswerRow[]) => void;
  /** Stands under the rows. */
  children?: ReactNode;
};

const BLANK: AnswerRow = { name: '', amount: '' };

/** Names with an amount each; the farmer makes the list as long as need be. */
export function AnswerList({ list, rows, onChange, children }: Props) {
  const words = LISTS[list];
  const shown = rows.length ? rows : [BLANK];
  const set = (at: number, more: Partial<AnswerRow>) =>
    onChange(shown.map((row, i) => (i === at ? { ...row, ...more } : row)));
  return (
    <AnswerCard title={words.title} hint={words.hint}>
      {shown.map((row, i) => (
        <FieldPair key={i} widths={[145, 125]}>
          <Field label={words.name} value={row.name} onChangeText={(name) => set(i, { name })} />
          <Field
            label={words.amount}
            placeholder={list === 'partners' ? '%' : '£'}
            keyboardType={signedPad}
            value={row.amount}
            onChangeText={(amount) => set(i, { amount })}
          />
        </FieldPair>
      ))}
      <LinkLine title={`＋ ${words.add}`} onPress={() => onChange([...shown, BLANK])} />
      {children}
    </AnswerCard>
  );
}
