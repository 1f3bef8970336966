import { useRef, useState } from 'react';
import { Pressable, StyleSheet, View, type GestureResponderEvent, type ViewStyle } from 'react-native';
import { Path, Svg } from '@/lib/device/svg';
import { colors } from '@/ui/theme';
import { Body } from './text';

/** In the pad's own units, from its top left corner. */
type Point = { x: number; y: number };
export type Stroke = Point[];

type Props = {
  value: readonly Stroke[];
  onChange: (strokes: Stroke[]) => void;
  /** Gets the pad's measured size. */
  onSize?: (width: number, height: number) => void;
  /** The screen around the pad stops its own scrolling while this says yes. */
  onDrawing?: (drawing: boolean) => void;
};

/** Takes a signature drawn with a finger. */
export function SignaturePad({ value, onChange, onSize, onDrawing }: Props) {
  const [size, setSize] = useState({ width: 0, height: HEIGHT });
  const [live, setLive] = useState<Stroke>([]);
  // Several touches can come before the next drawing, so the stroke itself is kept here.
  const stroke = useRef<Stroke>([]);
  const finger = useRef<unknown>(null);

  const draw = (points: Stroke) => {
    stroke.current = points;
    setLive(points);
  };
  const down = ({ nativeEvent }: GestureResponderEvent) => {
    finger.current = nativeEvent.identifier;
    onDrawing?.(true);
    draw([pointOf(nativeEvent)]);
  };
  const move = ({ nativeEvent }: GestureResponderEvent) => {
    // A palm on the glass would draw lines to and fro.
    if (nativeEvent.identifier === finger.current) draw([...stroke.current, pointOf(nativeEvent)]);
  };
  const up = () => {
    if (stroke.current.length > 1) onChange([...value, stroke.current]);
    draw([]);
    onDrawing?.(false);
  };

  return (
    <View>
      <View
        style={[styles.pad, KEPT]}
        onLayout={({ nativeEvent: { layout } }) => {
          setSize({ width: layout.width, height: layout.height });
          onSize?.(layout.width, layout.height);
        }}
        onStartShouldSetResponder={() => true}
        onStartShouldSetResponderCapture={() => true}
        onMoveShouldSetResponder={() => true}
        onMoveShouldSetResponderCapture={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={down}
        onResponderMove={move}
        onResponderRelease={up}
        onResponderTerminate={up}
      >
        <View style={[StyleSheet.absoluteFill, styles.untouched]}>
          <View style={styles.baseline} />
          {value.length === 0 && live.length === 0 && <Body style={styles.hint}>Sign here with your finger</Body>}
          <Svg width="100%" height="100%">
            {[...value, live].map((points, i) =>
              points.length > 1 ? (
                <Path
                  key={i}
                  d={path(points)}
                  stroke={colors.ink}
                  strokeWidth={2.5}
                  strokeLinecap="round"
                  strokeLinejoin="round"
                  fill="none"
                />
              ) : null,
            )}
          </Svg>
        </View>
      </View>
      {value.length > 0 && (
        <Pressable role="button" hitSlop={10} onPress={() => onChange([])} style={styles.clear}>
          <Body style={styles.clearWords}>Clear and sign again</Body>
        </Pressable>
      )}
      <View aria-hidden accessibilityLabel={`${size.width}x${size.height}`} />
    </View>
  );
}

const pointOf = ({ locationX, locationY }: GestureResponderEvent['nativeEvent']): Point => ({
  x: locationX,
  y: locationY,
});

const path = (points: Stroke) =>
  points.map(({ x, y }, i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('');

const HEIGHT = 170;

/** Has a browser leave the page where it is while a finger signs. */
const KEPT = { touchAction: 'none' } as ViewStyle;

const styles = StyleSheet.create({
  pad: {
    height: HEIGHT,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: 12,
    overflow: 'hidden',
  },
  untouched: { pointerEvents: 'none' },
  baseline: { position: 'absolute', left: 18, right: 18, bottom: 34, height: 1, backgroundColor: colors.rule },
  hint: { position: 'absolute', top: 12, left: 14, fontSize: 13, color: colors.flint },
  clear: { alignSelf: 'flex-end', marginTop: 8 },
  clearWords: { fontWeight: '700', fontSize: 13.5, color: colors.twine },
});
