import Svg, { Circle, Path } from 'react-native-svg';
import type { LineIcon } from './lineIcons';

export interface OutlineIconProps {
  color: string;
  size: number;
}

export interface IconDot {
  x: number;
  y: number;
  radius: number;
}

/** An icon of outlines in one colour on a grid of 24 by 24, with at most one filled dot. */
export function outlineIcon(strokeWidth: number, paths: readonly string[], dot?: IconDot) {
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each icon, while its module loads
  return function OutlineIcon({ color, size }: OutlineIconProps) {
    return (
      <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
        {paths.map((path) => (
          <Path
            key={path}
            d={path}
            stroke={color}
            strokeWidth={strokeWidth}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        ))}
        {dot ? <Circle cx={dot.x} cy={dot.y} r={dot.radius} fill={color} /> : null}
      </Svg>
    );
  };
}

/** An icon of the library, as light as those that are drawn here. */
export function outlineOf(Icon: LineIcon, strokeWidth: number) {
  return function OutlineIcon({ color, size }: OutlineIconProps) {
    return <Icon color={color} size={size} strokeWidth={strokeWidth} />;
  };
}
