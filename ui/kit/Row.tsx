import type { ReactElement, ReactNode } from 'react';
import { Pressable, StyleSheet, View, type StyleProp, type TextStyle, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '@/ui/icons';
import { colors, touch } from '@/ui/theme';
import { cardLook } from './Card';
import { Chevron } from './Chevron';
import { Control } from './Control';
import { IconDisc } from './IconDisc';
import { useLargeText, wordsBeside } from './largeText';
import { Text } from './text';
import { usePress } from './usePress';

/** Of a list each stands on a line of its own; what is empty is left out. */
type Words = string | null | false | readonly (string | null | false)[];

type Props = {
  /** Words, or a drawing as an animal's `TagNo`. */
  title: ReactNode;
  /** Lesser words under the title. */
  sub?: Words;
  /** Words in the warning colour under all others. */
  warning?: Words;
  /** At the right: a count, a sum, a state. It stays whole, and the words make room for it. */
  value?: ReactNode;
  /** The value is a warning. */
  urgent?: boolean;
  /** At the left. A name is drawn in a disc. */
  icon?: IconName | ReactElement;
  /** Given in a list to pick from. A box to tick takes the icon's place. */
  picked?: boolean;
  /** Given where a press shows and hides what stands beneath. */
  open?: boolean;
  /** Shows that a press leads to another screen. */
  chevron?: boolean;
  /** Left out where there is nothing to press. While its work runs, further presses do nothing. */
  onPress?: () => unknown;
  /** A button of its own at the row's end, as a `RowArrow`. */
  end?: ReactNode;
  /** The button's spoken name, where it isn't the row's words. These are then read beside it, unless they are hidden. */
  label?: string;
  /** The row is a card. Without it it stands in one: in a `ListCard`, a `ListBox` or a `ListScreen` with `card`. */
  card?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A line of any list. All of it is one button, named by its words. */
export function Row(props: Props) {
  const { title, sub, warning, value, urgent, icon, picked, open, chevron, onPress, end, label, card, style } = props;
  const press = usePress(onPress);
  const large = useLargeText();
  const picking = picked !== undefined;
  const inside = [styles.inside, card && styles.insideCard, !!end && styles.ended];
  const makesRoom = !!value || !end; // what stands at the end stays beside them
  const content = (
    <>
      {picking ? <Tick on={picked} /> : typeof icon === 'string' ? <IconDisc name={icon} size={44} /> : icon}
      <View style={[styles.middle, (picking || icon) && styles.beside, chevron && styles.led, large && styles.column]}>
        <View style={[styles.words, makesRoom && wordsBeside, large && styles.whole]}>
          {drawn(title, styles.title)}
          <Lines words={sub} style={[styles.sub, picked && styles.onPicked]} />
          <Lines words={warning} style={[styles.sub, styles.warning]} />
        </View>
        {value ? <View style={styles.value}>{drawn(value, [styles.title, urgent && styles.urgent])}</View> : null}
      </View>
      {chevron && <Chevron />}
    </>
  );
  return (
    <View style={[styles.row, card && cardLook, picked && styles.picked, style]}>
      {onPress && label ? (
        <Control label={label} open={open} onPress={() => press()} style={inside}>
          {content}
        </Control>
      ) : onPress ? (
        <Pressable
          role={picking ? 'checkbox' : 'button'}
          aria-checked={picked}
          aria-expanded={open}
          onPress={() => press()}
          style={({ pressed }) => [inside, pressed && styles.pressed]}
        >
          {content}
        </Pressable>
      ) : (
        <View style={inside}>{content}</View>
      )}
      {end}
    </View>
  );
}

const drawn = (words: ReactNode, style: StyleProp<TextStyle>) =>
  typeof words === 'string' ? <Text style={style}>{words}</Text> : words;

const Lines = ({ words, style }: { words?: Words; style: StyleProp<TextStyle> }) =>
  [words].flat().map(
    (line) =>
      line && (
        <Text key={line} style={style}>
          {line}
        </Text>
      ),
  );

export const Tick = ({ on }: { on: boolean }) => (
  <View style={[styles.box, on && styles.ticked]}>{on && <Icon name="tick" size={18} color={colors.bg} />}</View>
);

type ArrowProps = { label: string; onPress: () => unknown };

/** Opens what its row's press only picks. */
export function RowArrow({ label, onPress }: ArrowProps) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => press()}
      style={({ pressed }) => [styles.arrow, pressed && styles.pressed]}
    >
      <Chevron color={colors.ink} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  picked: { backgroundColor: colors.lime },
  inside: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: touch.min,
    paddingVertical: 10,
    paddingHorizontal: 16,
  },
  insideCard: { minHeight: 72, paddingVertical: 14 },
  ended: { paddingRight: 0 },
  pressed: { opacity: 0.85 },
  // Enlarged words that have no room beside the value stand over it.
  middle: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  beside: { marginLeft: 14 },
  led: { marginRight: 8 },
  column: { flexDirection: 'column', flexWrap: 'nowrap', alignItems: 'stretch' },
  words: { flex: 1 },
  whole: { flex: 0, flexBasis: 'auto' },
  title: { fontWeight: '800', fontSize: 17 },
  sub: { marginTop: 1, fontSize: 13.5, color: colors.flint },
  onPicked: { color: colors.inkSoft },
  warning: { fontWeight: '700', color: colors.twine },
  value: { flexShrink: 0, maxWidth: '100%', marginLeft: 'auto' },
  urgent: { color: colors.twine },
  box: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.ink,
    borderRadius: 8,
  },
  ticked: { backgroundColor: colors.ink },
  arrow: { width: touch.min, alignItems: 'center', justifyContent: 'center' },
});
