import { render } from '@testing-library/react';
import type { ColorValue } from 'react-native';
import { expect, test, vi } from 'vitest';
import { Icon, ICON_NAMES, type IconName } from './icons';

const mode = vi.hoisted(() => ({ now: 'light' }));
vi.mock('react-native', async (original) => ({ ...(await original<object>()), useColorScheme: () => mode.now }));

const drawn = (icon: React.ReactElement) => render(icon).container.querySelector('svg');

test('every name has a picture, and no two have the same', () => {
  const pictures = ICON_NAMES.map((name) => drawn(<Icon name={name} />)?.innerHTML);
  expect(pictures).not.toContain(undefined);
  expect(new Set(pictures).size).toBe(74);
});

test('an unknown name takes no space', () => {
  expect(render(<Icon name={'unicorn' as IconName} />).container.innerHTML).toBe('');
});

test('a colour with a light and a dark variant follows the phone', () => {
  const ink = (dynamic: object) =>
    drawn(<Icon name="tag" color={{ dynamic } as unknown as ColorValue} />)
      ?.querySelector('path')
      ?.getAttribute('stroke');
  expect(ink({ light: '#222222', dark: '#eeeeee' })).toBe('#222222');
  mode.now = 'dark';
  expect(ink({ light: '#222222', dark: '#eeeeee' })).toBe('#eeeeee');
  expect(ink({ light: '#222222' })).toBe('#111111');
});
