import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { localDay } from '@/lib/base/days';
import { shortDay, weekday } from '@/lib/base/when';
import { lastLookError, type FarmLook, type LookItem } from '@/lib/land/look/look';
import { fieldOf, stepFor } from '@/lib/land/look/lookStep';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import type { FieldRecord } from '@/lib/store/land/fields';
import { addNote } from '@/lib/store/talk/notebook';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Row } from '@/ui/kit/Row';
import { Body, Small } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';

export type LookMark = 'done' | 'no';

type Known = {
  /** The farm's fields, then its buildings, each by name. */
  places: readonly FieldRecord[];
  groups: readonly StockGroup[];
  /** Shows a field on the map. */
  onShow: (field: FieldRecord) => void;
};

type Props = Known & {
  look: FarmLook | null;
  /** A look is on its way. */
  fetching: boolean;
  /** What the farmer said to the look's items, by their places in it. */
  marks: Readonly<Record<number, LookMark>>;
  onMark: (item: number, mark: LookMark) => void;
  onAgain: () => void;
};

/** What the assistant thinks worth doing today. Its title is the panel's that it stands in. */
export const LookPanel = ({ look, fetching, marks, onMark, onAgain, ...known }: Props) => (
  <>
    <Small>{whence(look, fetching)}</Small>
    {look?.items.map((item, i) => (
      <Item key={i} item={item} mark={marks[i]} onMark={(mark) => onMark(i, mark)} {...known} />
    ))}
    {look && look.caveats.length > 0 && <Small>{look.caveats.join(' ')}</Small>}
    <BigButton
      variant="ghost"
      title="Ask Tovo about the farm"
      onPress={() => router.push({ pathname: '/tovo', params: { ask: 'About the farm map: ' } })}
    />
    <LinkLine title={fetching ? 'Looking…' : look ? 'Look again' : 'Try again'} disabled={fetching} onPress={onAgain} />
  </>
);

function whence(look: FarmLook | null, fetching: boolean) {
  if (look) {
    const day = localDay(new Date(look.madeAt));
    return `${weekday(day)} ${shortDay(day)} · from your map, the satellite, the weather and his notebook`;
  }
  if (fetching) return 'Reading the map, the weather and his notebook…';
  const why = lastLookError();
  return why ? `Couldn’t get a look: ${why}` : 'Needs signal the first time.';
}

type ItemProps = Known & { item: LookItem; mark?: LookMark; onMark: (mark: LookMark) => void };

function Item({ item, mark, onMark, places, groups, onShow }: ItemProps) {
  const field = fieldOf(item, places);
  const step = stepFor(item, places, groups);
  const refuse = async () => {
    const note = { kind: 'feedback', text: `Didn’t want: ${item.title}`, about: 'farm' } as const;
    if (await trySave(() => addNote(note))) onMark('no');
  };
  return (
    <Card style={styles.card}>
      <Row title={item.title} sub={item.why} onPress={field && (() => onShow(field))} style={mark && styles.marked} />
      {mark ? (
        <Body style={styles.below}>
          {mark === 'done' ? 'Done.' : 'Noted: not that one. Tovo will bear it in mind.'}
        </Body>
      ) : (
        <View style={styles.below}>
          {step && <BigButton title={step.title} onPress={() => router.push(step.to)} />}
          <Pair>
            <BigButton half variant="ghost" title="Done" onPress={() => onMark('done')} />
            <BigButton half variant="ghost" title="Not that" onPress={refuse} />
          </Pair>
        </View>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  marked: { opacity: 0.6 },
  below: { gap: 10, paddingHorizontal: 16, paddingBottom: 16 },
});
