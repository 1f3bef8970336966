import { Path, Svg } from '@/lib/device/svg';

/** Signs on buttons that no icon of a subject stands for, 24 by 24. */
const SIGNS = {
  play: 'M8 5v14l11-7z',
  pause: 'M7 5h4v14H7zM13 5h4v14h-4z',
  cross: 'M6 6l12 12M18 6L6 18',
  up: 'M12 19V5M6 11l6-6 6 6',
  write:
    'M11.5 4.5h-6a1.5 1.5 0 0 0-1.5 1.5v12.5A1.5 1.5 0 0 0 5.5 20H18a1.5 1.5 0 0 0 1.5-1.5v-6M9 15v-3l8.5-8.5 3 3L12 15z',
} as const;

type Props = { name: keyof typeof SIGNS; color: string };

export const Sign = ({ name, color }: Props) => {
  const isFilled = name === 'play' || name === 'pause';
  return (
    <Svg width={24} height={24} viewBox="0 0 24 24" fill="none">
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
