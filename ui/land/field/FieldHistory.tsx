import { memo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { kindText, recordLine, recordTitle, yieldLines } from '@/lib/land/field/fieldHistory';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import { removeFieldEvent } from '@/lib/store/land/grazing';
import { cardLook, Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Label } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';

type Props = { events: readonly FieldEvent[] };

/** A field has hundreds of records after some years, and what stands below them must stay near. */
const SHOWN = 20;

/** What was harvested year by year. */
export function Yields({ events }: Props) {
  const lines = yieldLines(events);
  return (
    lines.length > 0 && (
      <Card>
        <Label>Yields</Label>
        {lines.map((line, i) => (
          <Body key={i}>{line}</Body>
        ))}
      </Card>
    )
  );
}

/** A field's records, the latest first. A long press deletes one. */
export const RecordList = memo(function RecordList({ events }: Props) {
  const [all, setAll] = useState(false);
  return (
    <View style={styles.list}>
      {events.slice(0, all ? undefined : SHOWN).map((event) => (
        <Pressable
          key={event.id}
          role="button"
          accessibilityHint="Press and hold to delete it"
          onLongPress={() => remove(event)}
          style={({ pressed }) => [styles.record, pressed && styles.pressed]}
        >
          <Body style={styles.title}>{recordTitle(event)}</Body>
          <Body>{recordLine(event)}</Body>
        </Pressable>
      ))}
      {events.length > SHOWN && (
        <LinkLine
          title={all ? 'Show fewer ‹' : `Show all ${events.length} ›`}
          open={all}
          onPress={() => setAll(!all)}
        />
      )}
    </View>
  );
});

async function remove(event: FieldEvent) {
  const what = `${kindText(event)} on ${event.happenedOn}`;
  if (await isSure('Delete this record?', what, 'Delete')) await takeOut(() => removeFieldEvent(event));
}

const styles = StyleSheet.create({
  list: { gap: 10 },
  record: { ...cardLook, minHeight: touch.min, justifyContent: 'center', paddingVertical: 12, paddingHorizontal: 16 },
  pressed: { opacity: 0.6 },
  title: { fontWeight: '700', color: colors.ink },
});
