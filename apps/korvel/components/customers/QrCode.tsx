import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { encode } from 'uqr';

/** Dark on white whatever is around it: scanners need the contrast and the margin. */
export function QrCode({ value, size = 200, name }: { value: string; size?: number; name: string }) {
  const { data, size: modules } = encode(value, { border: 2 });
  const dark = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return (
    <View role="img" aria-label={name} style={styles.paper}>
      <Svg width={size} height={size} viewBox={`0 0 ${modules} ${modules}`}>
        <Path d={dark.join('')} fill="#000" />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({ paper: { alignSelf: 'center', padding: 8, backgroundColor: '#FFF' } });
