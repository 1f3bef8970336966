import { StyleSheet, type TextStyle } from 'react-native';
import { expect, test } from 'vitest';
import { face, tagShape } from './theme';

test.each<[TextStyle, string]>([
  [{}, 'Manrope_500Medium'],
  [{ fontWeight: 'bold' }, 'Manrope_700Bold'],
  [{ fontWeight: 600 }, 'Manrope_600SemiBold'],
  [{ fontWeight: '300' }, 'Manrope_500Medium'],
  [{ fontFamily: 'Manrope_800ExtraBold', fontWeight: '700' }, 'Manrope_700Bold'],
  [{ fontFamily: 'Manrope_800ExtraBold' }, 'Manrope_800ExtraBold'],
  [{ fontFamily: 'JetBrainsMono_500Medium', fontWeight: '600' }, 'JetBrainsMono_500Medium'],
  [{ fontFamily: 'JetBrainsMono_500Medium', fontWeight: '900' }, 'JetBrainsMono_700Bold'],
  [{ fontFamily: 'Georgia', fontWeight: '700' }, 'Georgia'],
])('%o is drawn in %s', (style, family) => {
  expect(StyleSheet.flatten(face([{ fontSize: 10 }, false, style]))).toEqual({
    fontSize: 10,
    ...style,
    fontFamily: family,
  });
});

test('a tag-shaped box is never rounder than a card', () => {
  expect([0, 40, 60, 100].map((height) => tagShape(height).borderRadius)).toEqual([0, 12, 18, 18]);
});
