import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';

export function SidebarPremiumBackdrop() {
  const id = useId().replaceAll(':', '');
  const base = `sidebar-premium-base${id}`;
  const glow = `sidebar-premium-glow${id}`;
  return (
    <View pointerEvents="none" aria-hidden style={StyleSheet.absoluteFill}>
      <Svg width="100%" height="100%" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={base} x1="0%" y1="0%" x2="100%" y2="100%">
            <Stop offset="0" stopColor="#263B5E" />
            <Stop offset="0.52" stopColor="#182B48" />
            <Stop offset="1" stopColor="#0D1B30" />
          </LinearGradient>
          <LinearGradient id={glow} x1="0%" y1="0%" x2="0%" y2="100%">
            <Stop offset="0" stopColor="#58D8C5" stopOpacity={0.2} />
            <Stop offset="0.44" stopColor="#58D8C5" stopOpacity={0.03} />
            <Stop offset="1" stopColor="#6C63FF" stopOpacity={0.12} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${base})`} />
        <Rect width="100%" height="100%" fill={`url(#${glow})`} />
      </Svg>
    </View>
  );
}
