import { fmtMoney } from '@/lib/base/format';
import type { ItsaCalculation } from '@/lib/books/incomeTax/itsa';
import type { TaxLine } from '@/lib/books/incomeTax/taxLines';
import { Body, Label, Slab } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { FigureLines } from './FigureLines';

type Props = { title: string; calculation: ItsaCalculation; lines: readonly TaxLine[] };

/** What is owed, how HMRC came to it, and what they remark on it. */
export const TaxDue = ({ title, calculation: { totalDue = 0, errors = [], warnings = [] }, lines }: Props) => (
  <>
    <Label>{title}</Label>
    <Slab style={totalDue > 0 && { color: colors.twine }}>{fmtMoney(totalDue)}</Slab>
    <FigureLines lines={lines} />
    {[...errors, ...warnings].map((remark, i) => (
      <Body key={i} style={{ color: colors.twine }}>
        {remark}
      </Body>
    ))}
  </>
);
