import { StyleSheet, View } from 'react-native';
import { tagKey } from '@/lib/base/compareTags';
import { pack } from '@/lib/base/regions';
import { spacedTag } from '@/lib/base/tags';
import type { MovementAnswers } from '@/lib/herd/movement/movement';
import { inDoubt, type ArrivingAnimal } from '@/lib/herd/movement/movementArrivals';
import type { DoubtfulAnimal } from '@/lib/store/herd/animals';
import { openAnimal } from '@/ui/herd/herdLook';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';

type Props = Pick<Form<MovementAnswers>, 'answers' | 'answer'> & { doubtful?: readonly DoubtfulAnimal[] };

/**
 * Asks of arrivals that the register has as dead, gone or here which of the two is a mistake. The animal's page takes
 * a death or departure back.
 */
export function ArrivalsInDoubt({ answers, answer, doubtful }: Props) {
  const doubted = inDoubt(answers.coming, doubtful);
  if (!doubted.length) return null;
  const change = (tag: string, next: (arrival: ArrivingAnimal) => ArrivingAnimal[]) =>
    answer(({ coming }) => ({ coming: coming.flatMap((one) => (one.tag === tagKey(tag) ? next(one) : [one])) }));
  const leaveOut = (tag: string) => change(tag, () => []);
  return (
    <View style={styles.list}>
      {doubted.map(({ id, tag, status }) => {
        const out = { title: 'Leave it out', onPress: () => takeOut(() => leaveOut(tag)) };
        const came = (title: string) => ({
          title,
          onPress: () => change(tag, (arrival) => [{ ...arrival, cameBack: true }]),
        });
        // One that never left isn't coming on.
        const toItsPage = (title: string) => ({ title, onPress: () => (leaveOut(tag), openAnimal(id)) });
        const { is, words, ways } = {
          dead: { is: 'is down as dead', words: DEAD, ways: [out, toItsPage('It isn’t dead')] },
          moved_off: {
            is: 'is down as moved off',
            words: ifItLeft(),
            ways: [came('It came back'), toItsPage('It never left')],
          },
          on_farm: { is: 'is on your farm already', words: ifItIsHere(), ways: [out, came('It did come on')] },
        }[status];
        return (
          <Card key={id} style={styles.card}>
            <Body style={styles.title}>{`${spacedTag(tag)} ${is}`}</Body>
            <Body>{words}</Body>
            <Pair>
              {ways.map((way) => (
                <BigButton half key={way.title} variant="ghost" {...way} />
              ))}
            </Pair>
          </Card>
        );
      })}
    </View>
  );
}

const DEAD = 'It can’t come on. If that was a mistake, take it back on its page.';
const ifItLeft = () =>
  `If it never left, take that back on its page. Else ${pack().livestock.cattleRegister} hears that it came on now.`;
const ifItIsHere = () =>
  `If your wand only read it by chance, leave it out. Else ${pack().livestock.cattleRegister} hears that it came on now.`;

const styles = StyleSheet.create({
  list: { gap: 12, marginBottom: 18 },
  card: { gap: 10, borderColor: colors.twine },
  title: { fontWeight: '700', color: colors.twine },
});
