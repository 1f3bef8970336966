import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { tagPlaceholder } from '@/lib/base/tags';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Takes the tag of a calf that was recorded without one. */
export function TagCard({ onSave }: { onSave: (tag: string) => Promise<unknown> }) {
  const [tag, setTag] = useState('');
  return (
    <Card style={styles.card}>
      <Heading style={styles.warning}>Needs its tag</Heading>
      <Body>
        Recorded at birth before it was tagged. The passport clock is already running — put the number in when the tag
        goes in.
      </Body>
      <TagField label="Tag number" placeholder={tagPlaceholder()} value={tag} onChange={setTag} />
      <BigButton title="Save the tag" disabled={!tag.trim()} onPress={() => onSave(tag)} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, borderColor: colors.twine },
  warning: { color: colors.twine },
});
