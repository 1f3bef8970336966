import { memo, use, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View, type LayoutChangeEvent } from 'react-native';
import { spacedTag, tagParts } from '@/lib/base/tags';
import { Card, cardLook } from '@/ui/kit/Card';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { StackedTag } from './StackedTag';
import { PageTop, STEP } from './TablePage';

export type RecordCell = { value: string; missing?: boolean; warn?: boolean };

export type RecordRow = {
  /** Unique within the table. */
  key: string;
  /** What the line is about: it stays in view while the columns are scrolled. */
  first: string;
  /** One for each column, in their order. A long record hands a way to make them, used once the line comes into view. */
  cells: readonly RecordCell[] | (() => readonly RecordCell[]);
  /** Answers a press on the line's first cell. */
  onPress?: () => void;
};

type Props = { firstLabel: string; columns: readonly string[]; rows: readonly RecordRow[]; empty: string };

/** Lines drawn beyond both ends of the screen, for a fling. */
const SPARE = 20;

/**
 * A wide record: its first column stays, the others scroll sideways beside it. It stands in a `TablePage`, and both
 * blocks lie in that page's one scroll, so nothing has to be kept level.
 */
export function RecordTable({ firstLabel, columns, rows, empty }: Props) {
  const top = use(PageTop);
  const { height } = useWindowDimensions();
  const [at, setAt] = useState({ y: 0, width: 0 });
  const [textSize, setTextSize] = useState(1);
  if (!rows.length)
    return (
      <Card style={styles.none}>
        <Text style={styles.quiet}>{empty}</Text>
      </Card>
    );

  // Lines are of one height, so that it's known where each stands. In large text they hold more.
  const texts = textSize > 1.3 ? 3 : 2;
  const line = Math.round((texts > 2 ? 73 : 54) * textSize);
  const width = 128 * textSize;
  const head = { height: Math.round(48 * textSize) };
  const first = { width: textSize > 1 ? Math.min(132 * textSize, at.width / 2) : 132 };
  const count = Math.ceil((height + STEP) / line) + 2 * SPARE;
  const from = Math.max(0, Math.min(Math.floor((top - at.y) / line) - SPARE, rows.length - count));
  const room = { paddingTop: from * line, height: rows.length * line };
  const shown = rows.slice(from, from + count).map((row, index) => ({
    key: row.key,
    line: { row, texts, height: line, second: (from + index) % 2 === 1 },
  }));

  return (
    <View style={styles.table} onLayout={({ nativeEvent }) => setAt(nativeEvent.layout)}>
      <TextSize onChange={setTextSize} />
      <View style={[styles.first, first]}>
        <View style={[styles.cell, styles.head, head]}>
          <Text numberOfLines={2} style={styles.label}>
            {firstLabel}
          </Text>
        </View>
        <View style={room}>
          {shown.map(({ key, line }) => (
            <FirstCell key={key} {...line} />
          ))}
        </View>
      </View>
      <ScrollView horizontal bounces={false} tabIndex={0} style={styles.block}>
        <View role="table" aria-label={firstLabel}>
          <View role="row" style={[styles.row, styles.head, head]}>
            {columns.map((name) => (
              <View key={name} role="columnheader" style={[styles.cell, { width }]}>
                <Text numberOfLines={2} style={styles.label}>
                  {name}
                </Text>
              </View>
            ))}
          </View>
          <View role="rowgroup" style={room}>
            {shown.map(({ key, line }) => (
              <Cells key={key} {...line} columns={columns} width={width} />
            ))}
          </View>
        </View>
      </ScrollView>
    </View>
  );
}

type LineProps = { row: RecordRow; texts: number; height: number; second: boolean };

const lineLook = ({ height, second }: LineProps) => [styles.line, { height }, second && styles.second];

// Both are kept while the page scrolls on: only lines that come into view are drawn.
const FirstCell = memo(function FirstCell(line: LineProps) {
  const { first, onPress } = line.row;
  const look = [styles.cell, lineLook(line)];
  const words = tagParts(first) ? (
    <StackedTag tag={first} />
  ) : (
    <Text numberOfLines={line.texts} style={styles.name}>
      {spaced(first)}
    </Text>
  );
  return onPress ? (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [look, pressed && styles.pressed]}>
      {words}
    </Pressable>
  ) : (
    <View style={look}>{words}</View>
  );
});

const Cells = memo(function Cells({
  columns,
  width,
  ...line
}: LineProps & { columns: readonly string[]; width: number }) {
  const { first, cells } = line.row;
  return (
    <View role="row" style={[styles.row, lineLook(line)]}>
      {(typeof cells === 'function' ? cells() : cells).map(({ value, missing, warn }, index) => {
        const words = spaced(value) || (missing && 'To fill in');
        return (
          <View
            key={index}
            accessible
            role="cell"
            aria-label={`${columns[index]}: ${words || 'none'}. ${spaced(first)}`}
            style={[styles.cell, { width }]}
          >
            <Text numberOfLines={line.texts} style={[styles.value, (missing || warn) && styles.amber]}>
              {words || '—'}
            </Text>
          </View>
        );
      })}
    </View>
  );
});

/** Tags among other words go on in the next line between their groups, not within a number. */
const spaced = (words: string) => words.replace(/[^\s,]+/g, spacedTag);

/** Tells how much larger than usual the phone draws its texts: a browser says so in no other way. */
const TextSize = ({ onChange }: { onChange: (times: number) => void }) => (
  <Text
    aria-hidden
    style={styles.measure}
    onLayout={({ nativeEvent }: LayoutChangeEvent) => onChange(Math.max(1, nativeEvent.layout.height / 20))}
  >
    0
  </Text>
);

const styles = StyleSheet.create({
  none: { padding: 16 },
  quiet: { color: colors.flint },
  table: { ...cardLook, flexDirection: 'row', overflow: 'hidden' },
  measure: { position: 'absolute', opacity: 0, fontSize: 16, lineHeight: 20 },
  first: { borderRightWidth: 1, borderColor: colors.rule },
  block: { flex: 1 },
  row: { flexDirection: 'row' },
  cell: { justifyContent: 'center', paddingHorizontal: 12 },
  head: { backgroundColor: colors.well, borderBottomWidth: 1, borderColor: colors.rule },
  line: { borderBottomWidth: 1, borderColor: colors.rule },
  second: { backgroundColor: colors.well },
  pressed: { opacity: 0.7 },
  label: { fontWeight: '700', fontSize: 12.5, color: colors.flint },
  name: { fontWeight: '800', fontSize: 14 },
  value: { fontSize: 13.5, color: colors.inkSoft },
  amber: { fontWeight: '700', color: colors.twine },
});
