import { Pressable, StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { barPercent, profitFigure } from '@/lib/books/bars';
import { Icon } from '@/ui/icons';
import { cardLook } from '@/ui/kit/Card';
import { Figure } from '@/ui/kit/Figure';
import { wordWide } from '@/ui/kit/largeText';
import { Body, Label, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  title: string;
  icon?: boolean;
  /** In pounds, as are the others; a loss is below 0. */
  net: number;
  moneyIn: number;
  moneyOut: number;
  caption?: string;
  outLabel?: string;
  /** Where a press leads, in words. */
  link?: string;
  onPress?: () => void;
  /** What to say where there is no money at all. */
  empty?: string;
  /** The smaller form, for lists. */
  compact?: boolean;
};

/** A profit or loss, over what came in and what went out. */
export function PnlCard({ onPress, compact, ...props }: Props) {
  const content = <Content compact={compact} {...props} />;
  if (!onPress) return <View style={styles.card}>{content}</View>;
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.card, pressed && styles.pressed]}>
      {content}
    </Pressable>
  );
}

function Content(props: Omit<Props, 'onPress'>) {
  const { title, icon = true, net, moneyIn, moneyOut, caption, outLabel = 'Money out', link, empty, compact } = props;
  const size = compact ? styles.small : Math.abs(net) >= 10_000_000 ? styles.long : styles.large;
  const figure = (text: string, isLoss = false) => <Figure style={[size, isLoss && styles.loss]}>{text}</Figure>;
  const bar = { moneyIn, moneyOut, compact };
  return (
    <>
      <View style={styles.head}>
        {icon && <Icon name="pound" size={22} color={colors.pasture} />}
        <Label style={styles.title}>{title}</Label>
      </View>
      {moneyIn === 0 && moneyOut === 0 && empty ? (
        <>
          {figure('£0')}
          <Body>{empty}</Body>
        </>
      ) : (
        <>
          {figure(profitFigure(net), net < 0)}
          {caption && <Body>{caption}</Body>}
          <Bar label="Money in" amount={moneyIn} color={colors.pasture} {...bar} />
          <Bar label={outLabel} amount={moneyOut} color={colors.twine} {...bar} />
        </>
      )}
      {link && <Text style={styles.link}>{link}</Text>}
    </>
  );
}

type BarProps = { label: string; amount: number; color: string } & Pick<Props, 'moneyIn' | 'moneyOut' | 'compact'>;

const Bar = ({ label, amount, color, moneyIn, moneyOut, compact }: BarProps) => (
  <View style={styles.bar}>
    <View style={styles.line}>
      <Text style={[styles.label, wordWide]}>{label}</Text>
      <Text style={styles.amount}>{fmtMoney(amount)}</Text>
    </View>
    <View style={[styles.track, compact && styles.thin]}>
      <View style={{ flex: 1, maxWidth: `${barPercent(amount, moneyIn, moneyOut)}%`, backgroundColor: color }} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  card: { ...cardLook, padding: 18 },
  pressed: { opacity: 0.85 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 4 },
  title: { flexShrink: 1 },
  large: { fontSize: 36, lineHeight: 42 },
  long: { fontSize: 30, lineHeight: 36 },
  small: { fontSize: 26, lineHeight: 32 },
  loss: { color: colors.twine },
  bar: { marginTop: 12 },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 10 },
  label: { fontSize: 15, color: colors.inkSoft },
  amount: { fontWeight: '700', fontSize: 15 },
  track: {
    flexDirection: 'row',
    height: 12,
    marginTop: 5,
    borderRadius: 6,
    overflow: 'hidden',
    backgroundColor: colors.track,
  },
  thin: { height: 7 },
  link: { marginTop: 14, fontWeight: '700', fontSize: 16 },
});
