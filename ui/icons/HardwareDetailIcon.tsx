import Svg, { Circle, G, Path } from 'react-native-svg';

const receipt =
  'M5 3.5h9.5L19 8v12.5l-2.33-1.5-2.33 1.5L12 19l-2.33 1.5L7.33 19 5 20.5z M14.5 3.5V8H19 M8 8.5h3 M8 11h8 M8 13.5h8 M8 16h5';

/** The strokes of each icon, on a square of 24 units. */
const outlines = {
  eye: 'M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12z M12 9a3 3 0 1 1 0 6 3 3 0 0 1 0-6z',
  print:
    'M7 8V3.5h10V8 M7 17H5a2 2 0 0 1-2-2v-5a2 2 0 0 1 2-2h14a2 2 0 0 1 2 2v5a2 2 0 0 1-2 2h-2 M7 14h10v6.5H7z M17.5 11h.01',
  play: 'M12 3a9 9 0 1 1 0 18 9 9 0 0 1 0-18z M10 8.5v7l5.5-3.5z',
  more: '',
  edit: 'M4 20l1-4.2L16.2 4.6a2.1 2.1 0 0 1 3 0l.2.2a2.1 2.1 0 0 1 0 3L8.2 19z M14.3 6.5l3.2 3.2',
  trash:
    'M4 6.5h16 M9 6.5V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v1.5 M6 6.5l.8 12.2a2 2 0 0 0 2 1.8h6.4a2 2 0 0 0 2-1.8L18 6.5 M10 10.5v6 M14 10.5v6',
  close: 'M6 6l12 12 M18 6L6 18',
  chevronDown: 'M6 9l6 6 6-6',
  chevronRight: 'M9 6l6 6-6 6',
  lock: 'M7 11V8a5 5 0 0 1 10 0v3 M6.5 11h11A1.5 1.5 0 0 1 19 12.5v6.5a1.5 1.5 0 0 1-1.5 1.5h-11A1.5 1.5 0 0 1 5 19v-6.5A1.5 1.5 0 0 1 6.5 11z M12 14.5v2.5',
  sales: receipt,
  dealer: receipt,
  customer: 'M12 4a4 4 0 1 1 0 8 4 4 0 0 1 0-8z M4.5 20.5c.5-3.6 3.6-5.5 7.5-5.5s7 1.9 7.5 5.5',
  delivery:
    'M2.5 6h11.5v10.5H9.5 M4.5 16.5h-2V6 M14 9.5h4l3.5 3.8v3.2h-2 M15 16.5h-1 M7 14.5a2 2 0 1 1 0 4 2 2 0 0 1 0-4z M17.3 14.5a2 2 0 1 1 0 4 2 2 0 0 1 0-4z M5 9h5.5 M5 11.5h3.5',
  pickup: 'M5.5 8.5h13l1 12h-15z M8.5 8.5V7a3.5 3.5 0 0 1 7 0v1.5 M9 12v.01 M15 12v.01',
  cutting:
    'M6.5 4.5a2.5 2.5 0 1 1 0 5 2.5 2.5 0 0 1 0-5z M6.5 14.5a2.5 2.5 0 1 1 0 5 2.5 2.5 0 0 1 0-5z M8.7 8.2L20 16.5 M8.7 15.8L20 7.5',
  owner: 'M12 3l7.5 2.8v5.7c0 4.6-3.1 7.8-7.5 9.5-4.4-1.7-7.5-4.9-7.5-9.5V5.8z M8.8 12l2.3 2.3 4.2-4.4',
  payslip: 'M6 3.5h12v17H6z M9 7.5h6 M9 10.5h6 M9 13.5h3.5',
  salesChart: 'M5 20.5v-4.5 M12 20.5v-7 M19 20.5V11 M4 11.5l5-4 3.5 2L19.5 4 M15.5 3.8l4 .2-.4 4',
  inventory: 'M12 3.5l9 4.5-9 4.5L3 8z M3 12l9 4.5 9-4.5 M3 16l9 4.5 9-4.5',
  inStock:
    'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v12a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V6A1.5 1.5 0 0 1 5 4.5z M3.5 8.5h17 M8.8 14l2.2 2.2 4.2-4.4',
  lowStock:
    'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v12a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V6A1.5 1.5 0 0 1 5 4.5z M3.5 8.5h17 M12 11.2v2.8 M12 16.5v.01',
  outStock:
    'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v12a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V6A1.5 1.5 0 0 1 5 4.5z M3.5 8.5h17 M9.8 11.8l4.4 4.4 M14.2 11.8l-4.4 4.4',
  attendance:
    'M5 5h14a1.5 1.5 0 0 1 1.5 1.5V19a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 19V6.5A1.5 1.5 0 0 1 5 5z M3.5 9.5h17 M8 3v4 M16 3v4 M8.8 14.8l2.2 2.2 4.2-4.4',
  checkbox:
    'M6 3.5h12A2.5 2.5 0 0 1 20.5 6v12a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 18V6A2.5 2.5 0 0 1 6 3.5z',
  check:
    'M6 3.5h12A2.5 2.5 0 0 1 20.5 6v12a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 18V6A2.5 2.5 0 0 1 6 3.5z M7.8 12.3l2.9 2.9 5.5-6',
  userPlus:
    'M9.5 4a4 4 0 1 1 0 8 4 4 0 0 1 0-8z M2.5 20.5c.4-3.6 3.3-5.5 7-5.5s6.6 1.9 7 5.5 M18.5 8v6 M15.5 11h6',
  import: 'M12 3.5V14 M7.8 10l4.2 4.2L16.2 10 M4 14.5v4A2 2 0 0 0 6 20.5h12a2 2 0 0 0 2-2v-4',
  export:
    'M12 15V4 M7.8 8L12 3.8 16.2 8 M8 11H6a2 2 0 0 0-2 2v5.5a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V13a2 2 0 0 0-2-2h-2',
  reports: 'M3.5 20.5h17 M6.5 17v-5 M12 17V5 M17.5 17V9',
  support:
    'M12 2.8a9.2 9.2 0 1 1 0 18.4 9.2 9.2 0 0 1 0-18.4z M7.5 13v-1.5a4.5 4.5 0 0 1 9 0V13 M7.5 12.5h1.3v3H7.5z M15.2 12.5h1.3v3h-1.3z M16 15.5c0 1.3-1.2 2-3 2',
  bolt: 'M13 2.8L5 13.5h6l-1 7.7 8-10.7h-6z',
  search: 'M10.5 4a6.5 6.5 0 1 1 0 13 6.5 6.5 0 0 1 0-13z M15.3 15.3L20.5 20.5',
  image:
    'M20.5 12v6.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2H13 M8.3 7.5a1.5 1.5 0 1 1 0 3 1.5 1.5 0 0 1 0-3z M3.5 17l4.5-4 3.5 3 3.5-3.5 5.5 5 M18.5 2.8v6 M15.5 5.8h6',
} as const;

export type HardwareDetailIconKind = keyof typeof outlines;

export const hardwareDetailIconKinds = Object.keys(outlines) as HardwareDetailIconKind[];

const filledDots: Partial<
  Record<HardwareDetailIconKind, ReadonlyArray<{ x: number; y: number; r: number }>>
> = {
  more: [5, 12, 19].map((x) => ({ x, y: 12, r: 1.4 })),
  payslip: [{ x: 14.5, y: 16.5, r: 1.2 }],
};

export interface HardwareDetailIconProps {
  kind: HardwareDetailIconKind;
  size?: number;
  color?: string;
}

export function HardwareDetailIcon({ kind, size = 24, color = '#163A5F' }: HardwareDetailIconProps) {
  const outline: string | undefined = outlines[kind];
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      {outline ? (
        <G stroke={color} strokeWidth={1.8} strokeLinecap="round" strokeLinejoin="round">
          <Path d={outline} />
        </G>
      ) : null}
      {filledDots[kind]?.map(({ x, y, r }) => (
        <Circle key={x} cx={x} cy={y} r={r} fill={color} />
      ))}
    </Svg>
  );
}
