import { useState } from 'react';
import { StyleSheet, View, type LayoutChangeEvent, type TextProps, type TextStyle } from 'react-native';
import { Slab } from './text';

/** A browser shrinks no text to its line, so that is done here. */
export function Figure({ style, ...rest }: TextProps) {
  const [room, setRoom] = useState(0);
  const [width, setWidth] = useState(0);
  const scale = room && width > room ? room / width : 1;
  return (
    <View onLayout={widthTo(setRoom)} style={styles.line}>
      <Slab {...rest} onLayout={widthTo(setWidth)} style={[style, whole, { transform: [{ scale }] }]} />
    </View>
  );
}

const widthTo =
  (set: (width: number) => void) =>
  ({ nativeEvent }: LayoutChangeEvent) =>
    set(nativeEvent.layout.width);

const whole = { whiteSpace: 'nowrap', transformOrigin: 'left' } as TextStyle;

const styles = StyleSheet.create({ line: { alignItems: 'flex-start' } });
