import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Body, Label } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';

type Props = {
  /** Who answers the farmer; the farmer's own messages name nobody. */
  by?: string;
  text: string;
  /** Pictures and sounds, above the text. */
  media?: ReactNode;
  /** What stands below it. */
  children?: ReactNode;
};

/** One message of a conversation: the farmer's stand in a bubble at the right. */
export const Said = ({ by, text, media, children }: Props) => (
  <View style={[styles.message, !by && styles.farmers]}>
    {by && <Label>{by}</Label>}
    {media}
    {text !== '' && (
      <View style={[styles.text, !by && styles.bubble]}>
        <Body selectable style={!by && styles.words}>
          {text}
        </Body>
      </View>
    )}
    {children}
  </View>
);

const styles = StyleSheet.create({
  message: { gap: 6, paddingVertical: 8, alignItems: 'flex-start' },
  farmers: { alignItems: 'flex-end', paddingLeft: 40 },
  text: { maxWidth: '100%' }, // or a long word would run out of the screen
  bubble: {
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: radius.card,
    backgroundColor: colors.ink,
  },
  words: { color: colors.bg },
});
