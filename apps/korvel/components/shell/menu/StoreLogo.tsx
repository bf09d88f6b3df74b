import { useId } from 'react';
import {
  Image,
  type ImageSourcePropType,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import Svg, { Defs, Ellipse, RadialGradient, Rect, Stop } from 'react-native-svg';
import { resolveStoreLogo } from '@/apps/korvel/services/shell/appLogo';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';

export interface StoreLogoProps {
  width: number;
  height: number;
  source?: ImageSourcePropType;
  padding?: number;
  glow?: boolean;
  groundShadow?: boolean;
  glowColor?: string;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
}

export function StoreLogo({
  width,
  height,
  source,
  padding = 0,
  glow = false,
  groundShadow = false,
  glowColor = colors.logoGlow,
  accessibilityLabel = 'Store logo',
  style,
}: StoreLogoProps) {
  // Several logos on one page must not share a gradient.
  const say = useVisibleText();
  const id = useId().replaceAll(':', '');
  const glowId = `storeLogoGlow${id}`;
  const shadowId = `storeLogoShadow${id}`;
  return (
    <View style={[styles.box, { width, height, padding }, style]}>
      {glow || groundShadow ? (
        <View pointerEvents="none" style={styles.effects}>
          <Svg width="100%" height="100%">
            <Defs>
              <RadialGradient id={glowId} cx="50%" cy="50%" r="50%">
                <Stop offset="0%" stopColor={glowColor} stopOpacity={0.55} />
                <Stop offset="45%" stopColor={glowColor} stopOpacity={0.22} />
                <Stop offset="100%" stopColor={glowColor} stopOpacity={0} />
              </RadialGradient>
              <RadialGradient id={shadowId} cx="50%" cy="50%" r="50%">
                <Stop offset="0%" stopColor="#06140C" stopOpacity={0.5} />
                <Stop offset="60%" stopColor="#06140C" stopOpacity={0.22} />
                <Stop offset="100%" stopColor="#06140C" stopOpacity={0} />
              </RadialGradient>
            </Defs>
            {glow ? <Rect width="100%" height="100%" fill={`url(#${glowId})`} /> : null}
            {groundShadow ? <Ellipse cx="50%" cy="82%" rx="26%" ry="6%" fill={`url(#${shadowId})`} /> : null}
          </Svg>
        </View>
      ) : null}
      <Image
        source={source ?? resolveStoreLogo()}
        resizeMode="contain"
        accessibilityLabel={say(accessibilityLabel)}
        style={styles.picture}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center' },
  effects: { position: 'absolute', top: -20, right: -20, bottom: -20, left: -20 },
  picture: { width: '100%', height: '100%' },
});
