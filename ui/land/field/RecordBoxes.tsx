import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { asks, unitOf, unitsFor, type RecordAnswers, type RecordKind } from '@/lib/land/field/recordForm';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { Small } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';

type Props = Form<RecordAnswers> & {
  kind: RecordKind;
  day: string;
  /** Stands in grey in the crop's box. */
  unsaidCrop: string;
};

/** The boxes of a field's record: each kind has its own. */
export function RecordBoxes({ kind, day, unsaidCrop, answers, answer, typed }: Props) {
  const isSpray = kind === 'spray';
  return (
    <>
      <DateField past label="When" value={day} onChange={(picked) => answer({ day: picked })} />
      {asks(kind, 'crop') && <Field label="Crop" placeholder={unsaidCrop} {...typed('crop')} />}
      {asks(kind, 'product') && <Field label={productLabel(kind)} {...typed('product')} />}
      {asks(kind, 'ph') && <SoilBoxes typed={typed} />}
      {asks(kind, 'amount') && (
        <>
          <Field
            label={kind === 'harvest' ? 'Yield' : 'How much'}
            keyboardType="decimal-pad"
            {...typed('amount')}
            style={styles.amount}
          />
          <View style={styles.units}>
            <Chips
              options={unitsFor(kind).map(named)}
              value={unitOf(kind, answers)}
              onChange={(unit) => answer({ unit })}
            />
          </View>
        </>
      )}
      {asks(kind, 'rate') && (
        <Field
          label={isSpray ? 'Rate (per ha)' : 'Rate'}
          placeholder={isSpray ? '1.5 L/ha' : '125 kg/ha'}
          {...typed('rate')}
        />
      )}
      {asks(kind, 'water') && <Field label="Water volume" placeholder="200 L/ha" {...typed('water')} />}
      {asks(kind, 'reason') && <Field label="Why" placeholder="Docks and thistles" {...typed('reason')} />}
      {asks(kind, 'stockDays') && (
        <Field
          label="Keep stock out (days)"
          placeholder="From the label"
          keyboardType="number-pad"
          {...typed('stockDays')}
        />
      )}
      {asks(kind, 'operator') && (
        <Field
          label={isSpray ? 'Who sprayed (and certificate no.)' : 'Who spread it'}
          autoCapitalize="words"
          autoCorrect={false}
          {...typed('operator')}
        />
      )}
      <Field label="Note (optional)" {...typed('note')} />
    </>
  );
}

function productLabel(kind: RecordKind) {
  if (kind === 'spray') return 'Product (and MAPP no.)';
  return kind === 'sown' || kind === 'reseeded' ? 'Variety or seed mix' : 'What went on';
}

const INDICES = [
  { name: 'p', label: 'P index', placeholder: '2' },
  { name: 'k', label: 'K index', placeholder: '2-' },
  { name: 'mg', label: 'Mg index', placeholder: '2' },
] as const;

function SoilBoxes({ typed }: Pick<Props, 'typed'>) {
  const { fontScale } = useWindowDimensions();
  return (
    <>
      <Field label="pH" placeholder="6.2" keyboardType="decimal-pad" {...typed('ph')} />
      <Small style={styles.why}>
        The indices are on the same report, if you want them. K can have a + or −, like 2-.
      </Small>
      <View style={styles.indices}>
        {INDICES.map(({ name, ...box }) => (
          <View key={name} style={[styles.index, { flexBasis: 72 * fontScale }]}>
            <Field {...box} {...typed(name)} />
          </View>
        ))}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  amount: { marginBottom: -10 },
  units: { marginBottom: 8 },
  why: { marginTop: -8, marginBottom: 14 },
  indices: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', columnGap: 10 },
  index: { flexGrow: 1, flexShrink: 1 },
});
