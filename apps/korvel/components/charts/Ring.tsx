import Svg, { Circle } from 'react-native-svg';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';

export interface ChartPart {
  label: string;
  value: number;
  color: string;
}

/** Whole percents, as a legend says them. */
export const percentOf = (value: number, total: number): number =>
  total > 0 ? Math.round((value / total) * 100) : 0;

const RADIUS = 36;
const THICKNESS = 17;
const ROUND = 2 * Math.PI * RADIUS;
/** White between two parts, which then need no other colours to be told apart. */
const GAP = 1.5;

export interface RingProps {
  /** Says what is divided. It is read out with the parts, for those who can't see them. */
  name: string;
  parts: readonly ChartPart[];
  size?: number;
}

/** How a total is divided. The words and numbers stand beside it, where they can be as large as they need. */
export function Ring({ name, parts, size = 104 }: RingProps) {
  const say = useVisibleText();
  const shown = parts.filter(({ value }) => value > 0);
  const total = shown.reduce((sum, { value }) => sum + value, 0);
  const gap = shown.length > 1 ? GAP : 0;
  let before = 0;
  const arcs = shown.map(({ label, value, color }) => {
    const length = (value / total) * ROUND;
    const from = before;
    before += length;
    return { label, color, from, length: Math.max(0.5, length - gap) };
  });
  const told = shown.map(({ label, value }) => `${say(label)} ${percentOf(value, total)}%`);
  return (
    <Svg
      width={size}
      height={size}
      viewBox="0 0 90 90"
      role="img"
      aria-label={[say(name), ...told].join(', ')}
    >
      {arcs.length === 0 ? (
        <Circle cx={45} cy={45} r={RADIUS} fill="none" stroke={colors.border} strokeWidth={THICKNESS} />
      ) : null}
      {arcs.map(({ label, color, from, length }) => (
        <Circle
          key={label}
          cx={45}
          cy={45}
          r={RADIUS}
          fill="none"
          stroke={color}
          strokeWidth={THICKNESS}
          strokeDasharray={[length, ROUND - length]}
          strokeDashoffset={-from}
          transform="rotate(-90 45 45)"
        />
      ))}
    </Svg>
  );
}
