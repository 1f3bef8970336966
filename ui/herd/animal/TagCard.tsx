import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { tagPlaceholder } from '@/lib/base/tags';
import { registration } from '@/lib/herd/register/registration';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';

type Props = {
  animal: AnimalRecord;
  /** It has yet to be registered. */
  isOwed: boolean;
  onSave: (tag: string) => Promise<unknown>;
};

/** Takes the tag of an animal that stands here without one, or with a part of it. */
export function TagCard({ animal, isOwed, onSave }: Props) {
  const [tag, setTag] = useState('');
  const { clock } = registration(usePack());
  const now = animal.tag
    ? `It’s down as ${animal.tag}, which isn’t a whole tag number.`
    : 'Recorded at birth before it was tagged.';
  const todo = animal.tag ? 'put the whole number in.' : 'put the number in when the tag goes in.';
  return (
    <Card style={styles.card}>
      <Heading style={styles.warning}>Needs its tag</Heading>
      <Body>{isOwed ? `${now} The ${clock} is already running — ${todo}` : 'Put in the number that it has.'}</Body>
      <TagField label="Tag number" placeholder={tagPlaceholder()} value={tag} onChange={setTag} />
      <BigButton title="Save the tag" off={!tag.trim()} onPress={() => onSave(tag)} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, borderColor: colors.twine },
  warning: { color: colors.twine },
});
