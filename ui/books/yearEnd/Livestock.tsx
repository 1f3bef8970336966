import { StyleSheet } from 'react-native';
import type { LivestockRow } from '@/lib/books/yearEnd/yearEndPack';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { signedPad } from '@/ui/kit/signedPad';
import { Body, Label } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { AnswerCard } from './AnswerCard';
import type { Pack } from './useYearEndPack';

const BREEDING = ['cows', 'bulls'];
const HERD_BASIS = [
  { key: 'no', label: 'No' },
  { key: 'yes', label: 'Yes, herd basis' },
] as const;

type Props = Pick<Pack, 'form' | 'edit'> & { rows: readonly LivestockRow[] };

/** What the livestock was worth on the year's last day; nothing where there was none. */
export function Livestock({ rows, form: { livestockMarket, herdBasis }, edit }: Props) {
  const held = rows.filter(({ count }) => count !== 0);
  if (!held.length) return null;
  return (
    <AnswerCard
      title="What the stock was worth at market"
      hint="A head, roughly, on the day. Bought-in animals go in at what you paid; home-bred at HMRC's share of this."
    >
      {held.map(({ key, label, count }) => (
        <Field
          key={key}
          label={`${label} · ${count} head`}
          placeholder="£ a head"
          keyboardType={signedPad}
          value={livestockMarket[key] ?? ''}
          onChangeText={(typed) => edit({ livestockMarket: { ...livestockMarket, [key]: typed } })}
        />
      ))}
      {held.some(({ key }) => BREEDING.includes(key)) && (
        <>
          <Label>Herd basis</Label>
          <Body style={styles.hint}>Only if you've made the election with HMRC. Your accountant will know.</Body>
          <Chips
            options={HERD_BASIS}
            value={herdBasis ? 'yes' : 'no'}
            onChange={(key) => edit({ herdBasis: key === 'yes' })}
          />
        </>
      )}
    </AnswerCard>
  );
}

const styles = StyleSheet.create({ hint: { color: colors.flint, marginTop: 4 } });
