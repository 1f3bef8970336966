import { router, type Href } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import type { IconName } from '@/ui/icons';
import { cardLook } from '@/ui/kit/Card';
import { Control } from '@/ui/kit/Control';
import { IconDisc } from '@/ui/kit/IconDisc';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** The two ways to ask: the assistant, and the people behind the app. */
export function Squares({ unread }: { unread: number }) {
  const replies = unread > 0 && fmtCount(unread, 'new reply', 'new replies');
  return (
    <View style={styles.pair}>
      <Square
        icon="mic"
        title="Ask Farmer Tovo"
        label="Ask Farmer Tovo"
        sub="Say it. He drafts. You confirm."
        target="/tovo"
      />
      <Square
        icon="tovo"
        title="Chat"
        label={replies ? `Chat, ${replies}` : 'Chat'}
        sub={replies || 'Ask the founders anything'}
        badge={unread}
        target="/support"
      />
    </View>
  );
}

type Props = { icon: IconName; title: string; label: string; sub: string; badge?: number; target: Href };

function Square({ icon, title, label, sub, badge, target }: Props) {
  const large = useLargeText();
  return (
    <Control label={label} onPress={() => router.push(target)} style={[styles.square, wordWide, large && styles.whole]}>
      <IconDisc name={icon} size={56} />
      <Text aria-hidden style={styles.title}>
        {title}
      </Text>
      <Text aria-hidden style={[styles.sub, badge ? styles.news : null]}>
        {sub}
      </Text>
      {badge ? (
        <View aria-hidden style={styles.badge}>
          <Text style={styles.number}>{badge}</Text>
        </View>
      ) : null}
    </Control>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  square: {
    ...cardLook,
    flexGrow: 1,
    flexBasis: '45%',
    padding: 16,
    overflow: 'hidden',
  },
  whole: { flexBasis: '100%' },
  title: { marginTop: 12, fontWeight: '800', fontSize: 17 },
  sub: { marginTop: 3, fontSize: 13.5, color: colors.flint },
  news: { fontWeight: '800', color: colors.ink },
  badge: {
    position: 'absolute',
    top: 12,
    right: 12,
    minWidth: 28,
    minHeight: 28,
    paddingHorizontal: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.twineFixed,
    borderRadius: 14,
  },
  number: { fontWeight: '800', fontSize: 14, color: colors.onTwine },
});
