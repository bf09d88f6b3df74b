/*
 * Draws the decorative band as one SVG: a diagonal gradient, white motifs over it, and a dark veil
 * on top where one is given. Everything is placed in a box of 400 by 100 that is stretched to the
 * real size. The pattern name picks bubbles, leaves or an outline motif, and each drawing is
 * repeated at a few fixed places. It takes no touches and is hidden from screen readers.
 */
import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Defs, G, LinearGradient, Path, Rect, Stop } from 'react-native-svg';

/**
 * `from` is the colour at the top left and `to` the one at the bottom right. Without a pattern the
 * band gets bubbles.
 */
export interface ModuleHeaderAccentProps {
  from: string;
  to: string;
  /** Which business the band belongs to; see the motifs. */
  pattern?: string;
  /** The palette's dark colour, laid under white words: they can be read in daylight then. */
  veil?: string;
}

/** Outlines on a grid of 48 by 48. */
const motifs: Readonly<Partial<Record<string, readonly string[]>>> = {
  baskets: ['M6 20h36l-5 21H11z', 'M14 20C14 4 34 4 34 20', 'M8.4 30h31.2'],
  scissors: [
    'M15 36a6 6 0 1 1-12 0 6 6 0 0 1 12 0z',
    'M45 36a6 6 0 1 1-12 0 6 6 0 0 1 12 0z',
    'M12.6 31.4 33 4',
    'M35.4 31.4 15 4',
  ],
  cups: [
    'M8 18h26v12a11 11 0 0 1-11 11h-4A11 11 0 0 1 8 30z',
    'M34 21h4a5 5 0 0 1 0 11h-4.4',
    'M17 12c-3-3 3-5 0-8',
    'M25 12c-3-3 3-5 0-8',
  ],
  plates: [
    'M36 24a12 12 0 1 1-24 0 12 12 0 0 1 24 0z',
    'M31 24a7 7 0 1 1-14 0 7 7 0 0 1 14 0z',
    'M2 8v8a3.5 3.5 0 0 0 7 0V8',
    'M5.5 8v32',
    'M43 40V8c-4 3-4 12 0 16',
  ],
  tools: ['M20 16 42 38l-4 4-22-22', 'M8 17 19 6l7 1 3 5-8 8-5-1-4 3z'],
  dumbbells: ['M16 24h16', 'M11 12h5v24h-5z', 'M32 12h5v24h-5z', 'M6 17h5v14H6z', 'M37 17h5v14h-5z'],
  medical: ['M18 6h12v12h12v12H30v12H18V30H6V18h12z'],
};

/**
 * Stands in for any pattern without an entry in `motifs`, so an unknown name still draws
 * something. It is made for the same grid of 48 by 48.
 */
const washer = [
  'M8 4h32v40H8z',
  'M8 13h32',
  'M13 8.5h4',
  'M20 8.5h4',
  'M36 8.5a1.8 1.8 0 1 1-3.6 0 1.8 1.8 0 0 1 3.6 0z',
  'M35 28a11 11 0 1 1-22 0 11 11 0 0 1 22 0z',
  'M14 29c4-4 6 3 10 0s6 3 10-1',
];

/**
 * Closed shapes, which get a faint fill as well as a stroke.
 */
const leaves = [
  'M20 40C8 34 6 22 14 10c10 8 12 20 6 30z',
  'M22 30c2-10 10-14 20-12-2 10-10 16-20 12z',
  'M18 26C8 28 2 22 0 14c9-2 16 3 18 12z',
];
/**
 * Open curves, drawn without fill: a fill would close each one with a straight edge and paint the
 * area between.
 */
const stems = ['M20 46C20 34 18 22 14 12', 'M20 38c6-10 12-15 20-19', 'M18 34C14 26 8 20 2 15'];

/**
 * Scaling happens before the shift, so the translate counts in units of the band. The first place
 * turns the 48 grid into about 61 units, from x 300 to 361 and from y 9 to 70. The strings also
 * serve as keys and must differ from each other.
 */
const places = [
  'translate(300 9) scale(1.28)',
  'translate(220 55) scale(0.7)',
  'translate(370 57) scale(0.58)',
  'translate(135 3) scale(0.42)',
];
/**
 * The same arrangement, with slightly other offsets and sizes for the baskets.
 */
const basketPlaces = [
  'translate(300 10) scale(1.25)',
  'translate(218 52) scale(0.7)',
  'translate(366 56) scale(0.6)',
  'translate(126 0) scale(0.46)',
];
/**
 * Read from right to left: each leaf group is turned about its own origin, then scaled, then
 * moved. Negative offsets start a group above the band, where its top is cut off.
 */
const leafPlaces = [
  'translate(286 -5) rotate(8)',
  'translate(351 45) scale(0.7) rotate(-16)',
  'translate(201 45) scale(0.52) rotate(18)',
  'translate(100 -4) scale(0.4) rotate(-18)',
];

/**
 * The first two circles share a centre, so the inner one looks brighter: 0.14 over 0.06 gives
 * about 0.19 white, against 0.06 in the outer ring. Circles that reach past the box are cut at its
 * edge.
 */
function Bubbles() {
  return (
    <G fill="#FFFFFF">
      <Circle cx={356} cy={8} r={52} fillOpacity={0.14} />
      <Circle cx={356} cy={8} r={68} fillOpacity={0.06} />
      <Circle cx={396} cy={72} r={34} fillOpacity={0.1} />
      <Circle cx={30} cy={-14} r={38} fillOpacity={0.08} />
    </G>
  );
}

/**
 * The group's stroke is inherited by leaves and stems; just the fill differs between them.
 */
function Leaves() {
  return leafPlaces.map((place) => (
    <G
      key={place}
      transform={place}
      stroke="#FFFFFF"
      strokeOpacity={0.18}
      strokeWidth={1.4}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {leaves.map((leaf) => (
        <Path key={leaf} d={leaf} fill="#FFFFFF" fillOpacity={0.09} />
      ))}
      {stems.map((stem) => (
        <Path key={stem} d={stem} fill="none" />
      ))}
    </G>
  ));
}

/**
 * Gets every pattern other than bubbles and leaves. Baskets have their own places and a slightly
 * fainter line; the rest share `places`.
 */
function Outlines({ pattern }: { pattern: string }) {
  const isBasket = pattern === 'baskets';
  return (isBasket ? basketPlaces : places).map((place) => (
    <G
      key={place}
      transform={place}
      fill="none"
      stroke="#FFFFFF"
      strokeOpacity={isBasket ? 0.16 : 0.17}
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {(motifs[pattern] ?? washer).map((line) => (
        <Path key={line} d={line} />
      ))}
    </G>
  ));
}

/** The coloured band behind a header's content; it fills its box, however wide. */
export function ModuleHeaderAccent({ from, to, pattern = 'bubbles', veil }: ModuleHeaderAccentProps) {
  // useId may put colons in its value, and they are taken out because the id is used inside
  // `url(#…)`. An id of its own for each band matters on the web, where SVG ids are shared by the
  // whole page: two bands with the same id could take each other's colours.
  const id = useId().replaceAll(':', '');
  const gradient = `moduleHeaderGrad${id}`;
  const shade = `moduleHeaderVeil${id}`;
  // The order is the order of painting: gradient, motif, veil. The veil thins from 0.94 at the
  // left to 0.55 at the right, so the motifs show through more at the right. With no aspect ratio
  // kept, a band of 800 by 100 draws the circles twice as wide as high.
  return (
    <View pointerEvents="none" aria-hidden style={StyleSheet.absoluteFill}>
      <Svg width="100%" height="100%" viewBox="0 0 400 100" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={gradient} x1="0%" y1="0%" x2="100%" y2="100%">
            <Stop offset="0%" stopColor={from} />
            <Stop offset="100%" stopColor={to} />
          </LinearGradient>
          {veil ? (
            <LinearGradient id={shade} x1="0%" y1="0%" x2="100%" y2="0%">
              <Stop offset="0%" stopColor={veil} stopOpacity={0.94} />
              <Stop offset="55%" stopColor={veil} stopOpacity={0.85} />
              <Stop offset="100%" stopColor={veil} stopOpacity={0.55} />
            </LinearGradient>
          ) : null}
        </Defs>
        <Rect width={400} height={100} fill={`url(#${gradient})`} />
        {pattern === 'bubbles' ? (
          <Bubbles />
        ) : pattern === 'leaves' ? (
          <Leaves />
        ) : (
          <Outlines pattern={pattern} />
        )}
        {veil ? <Rect width={400} height={100} fill={`url(#${shade})`} /> : null}
      </Svg>
    </View>
  );
}
