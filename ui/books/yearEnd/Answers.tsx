import { fmtMoney } from '@/lib/base/format';
import { FIELDS, type AnswerRow, type FieldName, type ListName } from '@/lib/books/yearEnd/packForm';
import type { YearEndRecord } from '@/lib/books/yearEnd/yearEndPack';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { signedPad } from '@/ui/kit/signedPad';
import { Body } from '@/ui/kit/text';
import { AnswerCard } from './AnswerCard';
import { AnswerList } from './AnswerList';
import { Livestock } from './Livestock';
import type { Pack } from './useYearEndPack';

type Props = Pick<Pack, 'form' | 'edit'> & { record: YearEndRecord };

/** What the records can't tell of a year, for the farmer to fill in. */
export function Answers({ record: { pack, hasPrevious }, form, edit }: Props) {
  const listed = (list: ListName) => ({
    list,
    rows: form[list],
    onChange: (rows: AnswerRow[]) => edit({ [list]: rows }),
  });
  const typed = (name: FieldName) => ({
    label: FIELDS[name],
    value: form[name],
    onChangeText: (text: string) => edit({ [name]: text }),
  });
  const pounds = { placeholder: '£', keyboardType: signedPad };
  const percent = { placeholder: '0', keyboardType: 'decimal-pad' } as const;
  return (
    <>
      <AnswerList {...listed('bank')} />
      <AnswerList {...listed('loans')} />
      <Livestock rows={pack.stock.livestock.rows} form={form} edit={edit} />
      <AnswerCard title="Feed, fertiliser and fuel in the shed">
        <Field {...typed('stockOnHand')} {...pounds} />
        {!hasPrevious && <Field {...typed('openingStock')} {...pounds} />}
      </AnswerCard>
      <AnswerList {...listed('assetsBefore')} />
      {pack.type !== 'company' && (
        <AnswerCard
          title="How much was private?"
          hint="The share used for you, not the farm. HMRC don't allow that part."
        >
          <FieldPair widths={[75, 75, 75]}>
            <Field {...typed('vehicle')} {...percent} />
            <Field {...typed('office')} {...percent} />
            <Field {...typed('power')} {...percent} />
          </FieldPair>
        </AnswerCard>
      )}
      {pack.type === 'partnership' && (
        <AnswerList {...listed('partners')}>
          {pack.partners.map(({ name, profit }, i) => (
            <Body key={i}>{`${name}: ${fmtMoney(profit)}`}</Body>
          ))}
        </AnswerList>
      )}
    </>
  );
}
