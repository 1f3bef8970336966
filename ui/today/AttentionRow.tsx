import { router, useNavigation } from 'expo-router';
import { StyleSheet } from 'react-native';
import { levelOf, type AttentionItem } from '@/lib/today/rows';
import { aboveTabs } from '@/ui/herd/aboveTabs';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** One thing that needs the farmer; a press opens the screen that deals with it. */
export function AttentionRow({ row }: { row: AttentionItem }) {
  const { icon, lead, isTag, accent, text, more = [], target } = row;
  const color = accent ? colors.twine : undefined;
  const isTab = useNavigation().getState()?.type === 'tab';
  const open = () => target && router.push(isTab ? target : aboveTabs(target));
  return (
    <Row
      icon={<IconDisc name={icon} level={levelOf(row)} />}
      title={
        <Body style={styles.words}>
          {isTag ? <TagNo tag={lead} color={color} /> : <Text style={[styles.lead, color && { color }]}>{lead}</Text>}
          {text}
          {more.map((phrase) => (
            <Text key={phrase} style={styles.more}>{` · ${phrase}`}</Text>
          ))}
        </Body>
      }
      chevron={!!target}
      onPress={target ? open : undefined}
    />
  );
}

const styles = StyleSheet.create({
  words: { fontSize: 15, lineHeight: 21 },
  lead: { fontWeight: '800' },
  more: { color: colors.flint },
});
