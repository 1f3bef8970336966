import { StyleSheet, View } from 'react-native';
import { tagKey } from '@/lib/base/compareTags';
import { pack } from '@/lib/base/regions';
import { spacedTag } from '@/lib/base/tags';
import type { MovementAnswers } from '@/lib/herd/movement/movement';
import { inDoubt, type ArrivingAnimal } from '@/lib/herd/movement/movementArrivals';
import type { GoneAnimal } from '@/lib/store/herd/animals';
import { openAnimal } from '@/ui/herd/herdLook';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';

type Props = Pick<Form<MovementAnswers>, 'answers' | 'answer'> & { gone?: readonly GoneAnimal[] };

/** Asks of arrivals that the register has as dead or just gone whether that was a mistake. Its page takes it back. */
export function ArrivalsInDoubt({ answers, answer, gone }: Props) {
  const doubted = inDoubt(answers.coming, gone);
  if (!doubted.length) return null;
  const change = (tag: string, next: (arrival: ArrivingAnimal) => ArrivingAnimal[]) =>
    answer(({ coming }) => ({ coming: coming.flatMap((one) => (one.tag === tagKey(tag) ? next(one) : [one])) }));
  const leaveOut = (tag: string) => change(tag, () => []);
  return (
    <View style={styles.list}>
      {doubted.map(({ id, tag, status }) => {
        const isDead = status === 'dead';
        const other = isDead
          ? { title: 'Leave it out', onPress: () => leaveOut(tag) }
          : { title: 'It came back', onPress: () => change(tag, (arrival) => [{ ...arrival, cameBack: true }]) };
        // One that never left isn't coming on.
        const toItsPage = () => {
          leaveOut(tag);
          openAnimal(id);
        };
        return (
          <Card key={id} style={styles.card}>
            <Body style={styles.title}>{`${spacedTag(tag)} is down as ${isDead ? 'dead' : 'moved off'}`}</Body>
            <Body>{isDead ? DEAD : justGone()}</Body>
            <Pair>
              <BigButton half variant="ghost" {...other} />
              <BigButton half variant="ghost" title={isDead ? 'It isn’t dead' : 'It never left'} onPress={toItsPage} />
            </Pair>
          </Card>
        );
      })}
    </View>
  );
}

const DEAD = 'It can’t come on. If that was a mistake, take it back on its page.';
const justGone = () =>
  `${pack().livestock.cattleRegister} isn’t told of that yet. If it never left, take that back on its page.`;

const styles = StyleSheet.create({
  list: { gap: 12, marginBottom: 18 },
  card: { gap: 10, borderColor: colors.twine },
  title: { fontWeight: '700', color: colors.twine },
});
