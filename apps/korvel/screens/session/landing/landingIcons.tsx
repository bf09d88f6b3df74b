import type { ReactNode } from 'react';
import Svg, { Circle, Path } from 'react-native-svg';

export interface LandingIconProps {
  color: string;
  size?: number;
}

function Icon({ size, children }: { size: number; children: ReactNode }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      {children}
    </Svg>
  );
}

const line = { strokeWidth: 1.8, strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

const waves = [
  'M3.2 9.4a12.6 12.6 0 0 1 17.6 0',
  'M6.2 12.7a8.3 8.3 0 0 1 11.6 0',
  'M9.2 16a4 4 0 0 1 5.6 0',
];

function Waves({ color }: { color: string }) {
  return (
    <>
      {waves.map((path) => (
        <Path key={path} d={path} stroke={color} {...line} />
      ))}
      <Circle cx={12} cy={19} r={1.2} fill={color} />
    </>
  );
}

function IconOffline({ color, size = 28 }: LandingIconProps) {
  return (
    <Icon size={size}>
      <Waves color={color} />
      <Path d="M4.4 4 19.6 20" stroke={color} {...line} />
    </Icon>
  );
}

function IconOnline({ color, size = 28 }: LandingIconProps) {
  return (
    <Icon size={size}>
      <Waves color={color} />
    </Icon>
  );
}

export function IconGroup({ color, size = 28 }: LandingIconProps) {
  return (
    <Icon size={size}>
      <Circle cx={9} cy={8.2} r={3.3} stroke={color} {...line} />
      <Path d="M2.9 19.4c.4-3.6 2.8-5.9 6.1-5.9s5.7 2.3 6.1 5.9" stroke={color} {...line} />
      <Circle cx={16.9} cy={9.3} r={2.5} stroke={color} {...line} />
      <Path d="M17.6 14.2c2.1.4 3.4 2 3.7 4.4" stroke={color} {...line} />
    </Icon>
  );
}

/** The icons beside the landing page's promises, in their order. */
export const promiseIcons = [IconOffline, IconOnline, IconGroup] as const;

export function IconArrow({ color = '#FFFFFF', size = 20 }: Partial<LandingIconProps>) {
  return (
    <Icon size={size}>
      <Path d="M4.5 12h15M13.2 5.7 19.5 12l-6.3 6.3" stroke={color} {...line} strokeWidth={2.2} />
    </Icon>
  );
}

export function IconShield({ color, size = 32 }: LandingIconProps) {
  return (
    <Icon size={size}>
      <Path d="M12 2.4 4.2 5.2v6c0 5 3.2 8.7 7.8 10.4 4.6-1.7 7.8-5.4 7.8-10.4v-6z" fill={color} />
      <Path d="m8.4 12 2.5 2.5 4.8-5" stroke="#FFFFFF" {...line} />
    </Icon>
  );
}

/** The maker's mark: a Z that is drawn in one stroke, with a point of light. */
export function ZandoroLogo({ color, size = 32 }: LandingIconProps) {
  return (
    <Icon size={size}>
      <Path d="M7 1h10a6 6 0 0 1 6 6v10a6 6 0 0 1-6 6H7a6 6 0 0 1-6-6V7a6 6 0 0 1 6-6z" fill={color} />
      <Path d="M7.4 7.6h9L7.6 16.4h6.6" stroke="#FFFFFF" {...line} strokeWidth={2.2} />
      <Circle cx={17.2} cy={16.4} r={1.3} fill="#FFFFFF" />
    </Icon>
  );
}
