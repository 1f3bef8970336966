import { router, useNavigation } from 'expo-router';
import { Pressable, StyleSheet } from 'react-native';
import { levelOf, type AttentionItem } from '@/lib/today/rows';
import { Chevron } from '@/ui/kit/Chevron';
import { IconDisc } from '@/ui/kit/IconDisc';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Text } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

/** One thing that needs the farmer; a press opens the screen that deals with it. */
export function AttentionRow({ row }: { row: AttentionItem }) {
  const { icon, lead, isTag, accent, text, more = [], target } = row;
  const color = accent ? colors.twine : undefined;
  const isTab = useNavigation().getState()?.type === 'tab';
  const open = () => {
    if (!target) return;
    if (isTab) return router.push(target);
    const text = JSON.stringify(target).replace('/livestock', '/focus-list');
    router.push(JSON.parse(text));
  };
  return (
    <Pressable
      role="button"
      disabled={!target}
      onPress={open}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <IconDisc name={icon} level={levelOf(row)} />
      <Body style={styles.words}>
        {isTag ? <TagNo tag={lead} color={color} /> : <Text style={[styles.lead, color && { color }]}>{lead}</Text>}
        {text}
        {more.map((phrase) => (
          <Text key={phrase} style={styles.more}>{` · ${phrase}`}</Text>
        ))}
      </Body>
      {target ? <Chevron /> : null}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: touch.min,
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderTopWidth: 1,
    borderTopColor: colors.rule,
  },
  pressed: { backgroundColor: colors.well },
  words: { flex: 1, fontSize: 15, lineHeight: 21 },
  lead: { fontWeight: '800' },
  more: { color: colors.flint },
});
