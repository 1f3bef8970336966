import { useLayoutEffect, useRef, useState } from 'react';
import {
  Platform,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
} from 'react-native';
import { daysInMonth, MONTHS, SHORT_MONTHS } from '@/lib/base/days';
import { colors } from '@/ui/theme';
import { Text } from './text';

/** What the wheels show. The day may lie past its month's end, and shows again once the month is long enough. */
export type Selection = { year: number; month: number; day: number };

type Props = { selection: Selection; years: readonly number[]; onTurn: (change: Partial<Selection>) => void };

/** Three wheels side by side: day, month and year. */
export function DateWheels({ selection: { year, month, day }, years, onTurn }: Props) {
  const row = useRowHeight();
  const days = Array.from({ length: daysInMonth(year, month) }, (_, i) => String(i + 1));
  return (
    <View style={[styles.wheels, { height: 5 * row }]}>
      <View style={[styles.band, { top: 2 * row, height: row }]} />
      <Wheel label="Day" items={days} index={Math.min(day, days.length) - 1} onIndex={(i) => onTurn({ day: i + 1 })} />
      <Wheel
        label="Month"
        items={SHORT_MONTHS}
        spoken={MONTHS[month - 1]}
        index={month - 1}
        onIndex={(i) => onTurn({ month: i + 1 })}
      />
      <Wheel
        label="Year"
        items={years.map(String)}
        index={years.indexOf(year)}
        onIndex={(i) => onTurn({ year: years[i] })}
      />
    </View>
  );
}

type WheelProps = {
  label: string;
  items: readonly string[];
  index: number;
  /** The chosen item in full, for a screen reader. */
  spoken?: string;
  onIndex: (index: number) => void;
};

const onWeb = Platform.OS === 'web';

/** What stands in the middle is chosen, also while the wheel still runs: "Done" takes what is seen. */
function Wheel({ label, items, index, spoken = items[index], onIndex }: WheelProps) {
  const row = useRowHeight();
  const scroll = useRef<ScrollView>(null);
  const middle = useRef(-1);
  // A phone also reports scrolling that nobody did, as when a month gets shorter.
  const turning = useRef(onWeb);
  const [start] = useState({ x: 0, y: index * row });

  const put = () => scroll.current?.scrollTo({ y: middle.current * row, animated: false });
  const turnTo = (to: number) => onIndex(Math.max(0, Math.min(to, items.length - 1)));
  const scrolled = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const at = Math.max(0, Math.min(Math.round(nativeEvent.contentOffset.y / row), items.length - 1));
    if (!turning.current || at === middle.current) return;
    middle.current = at;
    onIndex(at);
  };
  const desk = useDesk(index, row, turnTo);

  useLayoutEffect(() => {
    if (index === middle.current) return; // the wheel said so itself, and may be running on
    middle.current = index;
    turning.current = onWeb;
    scroll.current?.scrollTo({ y: index * row, animated: false });
  }, [index, row]);

  return (
    <View
      accessible
      aria-label={label}
      aria-valuemin={1}
      aria-valuemax={items.length}
      aria-valuenow={index + 1}
      aria-valuetext={spoken}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) => turnTo(index + (nativeEvent.actionName === 'increment' ? 1 : -1))}
      {...(onWeb ? desk : { accessibilityRole: 'adjustable' })}
      style={styles.wheel}
    >
      <ScrollView
        ref={scroll}
        tabIndex={-1}
        aria-hidden={onWeb}
        pagingEnabled // stops a browser at whole rows; a phone goes by the interval
        snapToInterval={row}
        decelerationRate="fast"
        showsVerticalScrollIndicator={false}
        contentOffset={start}
        onContentSizeChange={put}
        onScrollBeginDrag={() => (turning.current = true)}
        onScroll={scrolled}
        scrollEventThrottle={1}
      >
        {['', '', ...items, '', ''].map((item, i) => (
          <Pressable key={i} tabIndex={-1} onPress={() => turnTo(i - 2)} style={[styles.row, { height: row }]}>
            <Text maxFontSizeMultiplier={LARGEST} style={[styles.item, i - 2 === index && styles.chosen]}>
              {item}
            </Text>
          </Pressable>
        ))}
      </ScrollView>
    </View>
  );
}

const STEPS: Record<string, number> = {
  ArrowUp: 1,
  ArrowDown: -1,
  PageUp: 5,
  PageDown: -5,
  Home: -Infinity,
  End: Infinity,
};

/** What a browser leaves to the page: keys, and a mouse that drags. */
function useDesk(index: number, row: number, turnTo: (to: number) => void) {
  const drag = useRef({ y: 0, from: 0 });
  return {
    role: 'spinbutton',
    tabIndex: 0,
    onKeyDown: (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      if (!step) return;
      event.preventDefault();
      turnTo(index + step);
    },
    onPointerDown: ({ clientY }: PointerEvent) => (drag.current = { y: clientY, from: index }),
    onPointerMove: ({ buttons, clientY, currentTarget, pointerId, pointerType }: PointerEvent) => {
      const rows = Math.round((drag.current.y - clientY) / row);
      if (pointerType !== 'mouse' || !buttons || index === drag.current.from + rows) return;
      (currentTarget as Element).setPointerCapture(pointerId); // so that letting go presses no row
      turnTo(drag.current.from + rows);
    },
  } as object;
}

/** Rows grow with the phone's text size, up to where a year would no longer fit its wheel. */
const LARGEST = 1.6;
const useRowHeight = () => 44 * Math.max(1, Math.min(useWindowDimensions().fontScale, LARGEST));

const styles = StyleSheet.create({
  // A little wider than the band, for a year in large type.
  wheels: { flexDirection: 'row', marginHorizontal: -8 },
  band: {
    position: 'absolute',
    left: 8,
    right: 8,
    borderRadius: 12,
    backgroundColor: colors.lime,
    opacity: 0.9,
    pointerEvents: 'none',
  },
  wheel: { flex: 1 },
  row: { alignItems: 'center', justifyContent: 'center', userSelect: 'none' },
  item: { fontSize: 20, color: colors.flint },
  chosen: { fontWeight: '800', color: colors.onLime },
});
