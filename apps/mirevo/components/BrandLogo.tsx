import { Platform } from 'react-native';
import Svg, { Text } from 'react-native-svg';
import { useAppTheme } from '@/apps/mirevo/AppProvider';

export interface BrandLogoProps {
  width?: number;
  height?: number;
  compact?: boolean;
  variant?: 'professional' | 'planner';
}

interface Line {
  text: string;
  x: number;
  y: number;
  fontSize: number;
  fontWeight: string;
  letterSpacing?: number;
}

const full: readonly Line[] = [
  { text: 'MIREVO', x: 28, y: 94, fontSize: 78, fontWeight: '900', letterSpacing: 24 },
  { text: '&', x: 115, y: 170, fontSize: 58, fontWeight: '900' },
  { text: 'DEBT PLANNER', x: 178, y: 170, fontSize: 48, fontWeight: '700', letterSpacing: 8 },
];
const short: readonly Line[] = [
  { text: 'MIREVO', x: 0, y: 36, fontSize: 34, fontWeight: '800', letterSpacing: 6 },
  { text: '&', x: 0, y: 66, fontSize: 22, fontWeight: '800' },
  { text: 'DEBT', x: 28, y: 66, fontSize: 20, fontWeight: '700', letterSpacing: 6 },
];

const pink = '#ff3368';

// A browser draws letters in a picture with serifs unless told otherwise.
const letters = Platform.OS === 'web' ? 'Helvetica, Arial, sans-serif' : undefined;

export function BrandLogo({
  width = 320,
  height = 120,
  compact = false,
  variant = 'professional',
}: BrandLogoProps) {
  const { mode, colors } = useAppTheme().theme;
  const isDark = mode === 'dark';
  const inks = variant === 'planner' ? [pink, pink] : [isDark ? '#dff8ec' : '#003f2d', colors.success];
  const lines = compact ? short : full;
  return (
    <Svg
      width={width}
      height={height}
      viewBox={compact ? '0 0 180 72' : '0 0 720 220'}
      preserveAspectRatio="xMinYMid meet"
      role="img"
      aria-label="Mirevo & Debt Planner logo"
    >
      {lines.map(({ text, ...line }, index) => (
        <Text
          key={text}
          {...line}
          fontFamily={letters}
          fill={inks[index] ?? (isDark ? '#b8bebc' : '#4f4f51')}
        >
          {text}
        </Text>
      ))}
    </Svg>
  );
}
