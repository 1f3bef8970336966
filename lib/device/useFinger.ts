import { useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';
import type { FingerStep, MapViewProps, Spot } from './mapTypes';

/**
 * What lets a view hear the finger on it. Where that is counts from where it went down: while it moves, Android gives
 * its place in whatever view lies under it.
 */
export function useFinger(onFinger: MapViewProps['onFinger']) {
  const corner = useRef<Spot>([0, 0]);
  const tell =
    (step: FingerStep) =>
    ({ nativeEvent: { pageX, pageY, locationX, locationY, touches } }: GestureResponderEvent) => {
      if (step === 'down') corner.current = [pageX - locationX, pageY - locationY];
      const [left, top] = corner.current;
      onFinger?.(touches.length > 1 ? 'gone' : step, [pageX - left, pageY - top]);
    };
  if (!onFinger) return {};
  return {
    onStartShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false, // a long press before a drag would end it
    onResponderGrant: tell('down'),
    onResponderStart: tell('move'), // another finger: two that only touch never move
    onResponderMove: tell('move'),
    onResponderRelease: tell('up'),
    onResponderTerminate: tell('gone'),
  };
}
