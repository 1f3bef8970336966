import { useColorScheme, type ColorValue } from 'react-native';
import { Circle, Path, Svg } from '@/lib/device/svg';
import { PATHS, type Drawing } from './iconPaths';
import { PUBLISHED } from './publishedPaths';
import { colors } from './theme';

export { PATHS };

export type IconName = keyof typeof PUBLISHED | keyof typeof PATHS;

export const ICON_NAMES = [...Object.keys(PUBLISHED), ...Object.keys(PATHS)] as IconName[];

type Props = { name: IconName; size?: number; color?: ColorValue };

/** The picture of a subject. A name that has none draws nothing. */
export function Icon({ name, size = 24, color = colors.ink }: Props) {
  const dark = useColorScheme() === 'dark';
  const ink = typeof color === 'string' ? color : variant(color, dark);
  const published = (PUBLISHED as Partial<Record<string, string>>)[name];
  if (published) {
    return (
      <Svg width={size} height={size} viewBox="0 0 256 256" fill={ink}>
        <Path d={published} />
      </Svg>
    );
  }
  const drawing = (PATHS as Partial<Record<string, Drawing>>)[name];
  if (!drawing) return null;
  const line = { stroke: ink, strokeWidth: 1.5 };
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      {drawing.circles?.map(([cx, cy, r]) => (
        <Circle key={`${cx} ${cy} ${r}`} cx={cx} cy={cy} r={r} {...line} />
      ))}
      {drawing.d.map((d) => (
        <Path key={d} d={d} {...line} strokeLinecap="round" strokeLinejoin="round" />
      ))}
    </Svg>
  );
}

/** A phone may hand over one colour for light mode and one for dark. */
function variant(color: ColorValue, dark: boolean) {
  const { dynamic } = (color ?? {}) as { dynamic?: { light?: unknown; dark?: unknown } };
  const found = dark ? dynamic?.dark : dynamic?.light;
  return typeof found === 'string' ? found : colors.ink;
}
