import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { encode } from 'uqr';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface QrCodeProps {
  value: string;
  size?: number;
  name: string;
  color?: string;
  /** The code lies in a light frame already. */
  isBare?: boolean;
}

/** Dark on white whatever is around it: scanners need the contrast and the margin. */
export function QrCode({ value, size = 200, name, color = '#000', isBare = false }: QrCodeProps) {
  const say = useVisibleText();
  const { data, size: modules } = encode(value, { border: isBare ? 0 : 2 });
  const dark = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return (
    <View role="img" aria-label={say(name)} style={isBare ? null : styles.paper}>
      <Svg width={size} height={size} viewBox={`0 0 ${modules} ${modules}`}>
        <Path d={dark.join('')} fill={color} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({ paper: { alignSelf: 'center', padding: 8, backgroundColor: '#FFF' } });
