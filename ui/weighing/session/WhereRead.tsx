import { StyleSheet, View } from 'react-native';
import { sayTagsRead } from '@/lib/weighing/session/fromScales';
import type { RunningSession } from '@/lib/weighing/session/runSession';
import { Choice } from '@/ui/kit/Choice';
import { Heading, Hint } from '@/ui/kit/text';
import { useWatchedPart } from '@/ui/kit/useWatched';

type Props = {
  running: RunningSession;
  onAnswer?: () => void;
};

/** Asks where each tag is read: whose weight the scales show depends on it. */
export function WhereRead({ running: { shown, change }, onAnswer }: Props) {
  const tagsRead = useWatchedPart(shown, (session) => session.tagsRead);
  return (
    <View>
      <Heading>Where is each tag read?</Heading>
      <Hint style={styles.hint}>
        Does the tag come up while the animal stands on the scales, or while it still waits?
      </Hint>
      <Choice
        options={[
          { key: 'on', label: 'On the scales' },
          { key: 'before', label: 'Before the scales' },
        ]}
        value={tagsRead}
        onChange={(read) => {
          change((now) => sayTagsRead(now, read));
          onAnswer?.();
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ hint: { marginTop: 2, marginBottom: 10 } });
