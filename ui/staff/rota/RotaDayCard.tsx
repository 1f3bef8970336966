import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { addUp } from '@/lib/staff/figures';
import { putOnRota } from '@/lib/staff/rota';
import { removeRota, type RotaDay } from '@/lib/store/staff/rota';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading, Small } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import type { Form } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';

export type Putting = { worker: string; job: string };

type Props = { day: string; entries: readonly RotaDay[]; workers: readonly string[]; form: Form<Putting> };

/** Who is on that day, and who else may be put down for it. */
export function RotaDayCard({ day, entries, workers, form }: Props) {
  const { answers, answer, typed } = form;
  const add = async () => {
    if (await trySave(() => putOnRota({ ...answers, onDate: day }))) answer({ worker: '', job: '' });
  };
  return (
    // Whoever is put on the rota moves all below it, and another day has others on it.
    <Settling moved={`${day} ${entries.length}`}>
      <Card style={styles.card}>
        <Heading>{day}</Heading>
        {entries.map((entry) => (
          <Entry key={entry.id} {...entry} />
        ))}
        {workers.length > 0 && (
          <Chips
            options={workers.map((name) => ({ key: name, label: name }))}
            value={answers.worker}
            onChange={(worker) => answer({ worker })}
          />
        )}
        <TextBox aria-label="Who's on" placeholder="Who's on" autoCapitalize="words" {...typed('worker')} />
        <TextBox aria-label="Doing what (optional)" placeholder="Doing what (optional)" {...typed('job')} />
        <BigButton
          title="Put on the rota"
          variant={answers.worker.trim() ? 'primary' : 'ghost'}
          disabled={!answers.worker.trim()}
          onPress={add}
        />
      </Card>
    </Settling>
  );
}

function Entry({ id, worker, onDate, job, workedHours }: RotaDay) {
  const isLogged = workedHours !== null;
  return (
    <View style={styles.entry}>
      <View style={styles.line}>
        <Body style={styles.worker}>{worker}</Body>
        {isLogged && <Icon name="tick" size={22} color={colors.pasture} />}
      </View>
      <Small>{`${job || 'On the rota'} · ${isLogged ? `${addUp([workedHours])}h logged` : 'hours not in'}`}</Small>
      <View style={styles.links}>
        {!isLogged && (
          <LinkLine
            title="Add hours"
            label={`Add hours of ${worker}`}
            onPress={() => router.push({ pathname: '/new/shift', params: { worker, date: onDate } })}
          />
        )}
        <RemoveLine warns label={`Remove ${worker}`} onPress={() => removeRota(id)} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  entry: { paddingTop: 12, borderTopWidth: 1, borderTopColor: colors.track },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  worker: { flex: 1, fontWeight: '800', color: colors.ink },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32 },
});
