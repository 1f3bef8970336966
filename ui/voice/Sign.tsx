import { Path, Svg } from '@/lib/device/svg';

/** Signs on buttons that no icon of a subject stands for, 24 by 24. */
const SIGNS = {
  play: 'M8 5v14l11-7z',
  pause: 'M7 5h4v14H7zM13 5h4v14h-4z',
  cross: 'M6 6l12 12M18 6L6 18',
  up: 'M12 19V5M6 11l6-6 6 6',
} as const;

type Props = { name: keyof typeof SIGNS; color: string; size?: number };

export const Sign = ({ name, color, size = 24 }: Props) => {
  const isFilled = name === 'play' || name === 'pause';
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Path
        d={SIGNS[name]}
        fill={isFilled ? color : 'none'}
        stroke={isFilled ? 'none' : color}
        strokeWidth={2.4}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
};
