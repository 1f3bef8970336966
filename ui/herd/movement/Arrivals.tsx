import { StyleSheet, View } from 'react-native';
import type { MovementAnswers } from '@/lib/herd/movement/movement';
import { allOfKind, kindsOf, passportLine, type ArrivingAnimal } from '@/lib/herd/movement/movementArrivals';
import { KINDS } from '@/lib/store/herd/kinds';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { RowsBox } from '@/ui/kit/ListBox';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading, Hint } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';

type Props = Pick<Form<MovementAnswers>, 'answers' | 'answer'>;

const ALL_KINDS = KINDS.map(({ key, label }) => ({ key, label: `All ${label.toLowerCase()}s` }));

const ALL_ASSURED = [
  { key: 'yes', label: 'All assured' },
  { key: 'no', label: 'None assured' },
] as const;

const ASSURED = [
  { key: 'yes', label: 'Yes' },
  { key: 'no', label: 'No — 90 days' },
] as const;

const yesOrNo = ({ cameAssured }: ArrivingAnimal) => (cameAssured === undefined ? null : cameAssured ? 'yes' : 'no');

/** The cattle coming onto the farm whose tags were read. */
export function ArrivalList({ coming, answer }: Pick<Props, 'answer'> & { coming: readonly ArrivingAnimal[] }) {
  if (!coming.length) return null;
  return (
    <View style={styles.list}>
      <Heading>{coming.length} coming on</Heading>
      <RowsBox rows={coming.map((arrival) => ({ ...arrival, id: arrival.tag }))}>
        {(arrival) => <ArrivalLine arrival={arrival} answer={answer} />}
      </RowsBox>
    </View>
  );
}

/** Asks what each of them is, and on an assured farm whether it came from another. */
export function ArrivalKinds({ answers: { coming }, answer, farmAssured }: Props & { farmAssured: boolean }) {
  const change = (tag: string, said: Partial<ArrivingAnimal>) =>
    answer((was) => ({ coming: was.coming.map((one) => (one.tag === tag ? { ...one, ...said } : one)) }));
  return (
    <Card style={styles.card}>
      {coming.length > 1 && (
        <View style={styles.all}>
          <Body>All the same? Set them all, then change any that differ.</Body>
          <Chips
            options={ALL_KINDS}
            value={ALL_KINDS.map(({ key }) => key).filter((key) => coming.every(({ kind }) => kind === key))}
            onChange={(kind) => answer((was) => ({ coming: allOfKind(was.coming, kind) }))}
          />
          {farmAssured && (
            <Chips
              options={ALL_ASSURED}
              value={ALL_ASSURED.map(({ key }) => key).filter((key) => coming.every((one) => yesOrNo(one) === key))}
              onChange={(key) =>
                answer((was) => ({ coming: was.coming.map((one) => ({ ...one, cameAssured: key === 'yes' })) }))
              }
            />
          )}
        </View>
      )}
      {coming.map((arrival, i) => (
        <View key={arrival.tag} style={i > 0 && styles.ruled}>
          <ArrivalLine arrival={arrival} answer={answer} />
          <View style={styles.asked}>
            <Chips options={kindsOf(arrival)} value={arrival.kind} onChange={(kind) => change(arrival.tag, { kind })} />
            {farmAssured && (
              <>
                <Body>Assured?</Body>
                <Chips
                  options={ASSURED}
                  value={yesOrNo(arrival)}
                  onChange={(key) =>
                    change(arrival.tag, { cameAssured: key === yesOrNo(arrival) ? undefined : key === 'yes' })
                  }
                />
              </>
            )}
          </View>
        </View>
      ))}
    </Card>
  );
}

function ArrivalLine({ arrival, answer }: { arrival: ArrivingAnimal } & Pick<Props, 'answer'>) {
  const passport = passportLine(arrival);
  return (
    <View style={styles.line}>
      <View style={styles.words}>
        <TagNo tag={arrival.tag} />
        {!!passport && <Hint style={styles.passport}>{passport}</Hint>}
      </View>
      <RemoveLine
        onPress={() => answer(({ coming }) => ({ coming: coming.filter(({ tag }) => tag !== arrival.tag) }))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 12, marginBottom: 18 },
  card: { paddingHorizontal: 0, paddingVertical: 6 },
  all: { margin: 12, padding: 14, paddingBottom: 4, backgroundColor: colors.well, borderRadius: 14 },
  ruled: { borderTopWidth: 1, borderTopColor: colors.track },
  asked: { paddingHorizontal: 16 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingVertical: 8 },
  words: { flex: 1, minWidth: 0 },
  passport: { marginTop: 2, fontSize: 13.5, lineHeight: 18 },
});
