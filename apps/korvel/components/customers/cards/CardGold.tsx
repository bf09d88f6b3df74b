import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg';

const METAL = [
  [0, '#4C3100'],
  [0.18, '#C9972F'],
  [0.42, '#FFF0A8'],
  [0.64, '#C88C20'],
  [0.84, '#F7D56B'],
  [1, '#5B3900'],
] as const;

/** The plastic under what is printed on it. */
export const CardGold = () => (
  <View aria-hidden style={StyleSheet.absoluteFill}>
    <Svg width="100%" height="100%" viewBox="0 0 1000 630" preserveAspectRatio="none">
      <Defs>
        <LinearGradient id="metal" x1="0" y1="0" x2="1" y2="1">
          {METAL.map(([offset, color]) => (
            <Stop key={offset} offset={offset} stopColor={color} />
          ))}
        </LinearGradient>
        <LinearGradient id="panel" x1="0" y1="0" x2="0" y2="1">
          <Stop offset={0} stopColor="#FFF5BE" stopOpacity={0.54} />
          <Stop offset={1} stopColor="#704400" stopOpacity={0.18} />
        </LinearGradient>
      </Defs>
      <Rect width={1000} height={630} rx={62} fill="url(#metal)" />
      <Rect
        x={15}
        y={15}
        width={970}
        height={600}
        rx={48}
        fill="none"
        stroke="#FFF6C8"
        strokeOpacity={0.68}
        strokeWidth={3}
      />
      <Rect
        x={31}
        y={31}
        width={938}
        height={568}
        rx={39}
        fill="url(#panel)"
        stroke="#4E3000"
        strokeOpacity={0.38}
        strokeWidth={2}
      />
      <Circle cx={860} cy={-20} r={250} fill="#FFF8D3" fillOpacity={0.13} />
      <Circle cx={75} cy={670} r={255} fill="#321C00" fillOpacity={0.12} />
      <Path
        d="M70 504 C300 420 420 560 600 470 S820 350 950 365"
        fill="none"
        stroke="#FFF4B3"
        strokeOpacity={0.23}
        strokeWidth={5}
      />
      <Path
        d="M70 526 C300 442 420 582 600 492 S820 372 950 385"
        fill="none"
        stroke="#5A3500"
        strokeOpacity={0.17}
        strokeWidth={3}
      />
    </Svg>
  </View>
);
