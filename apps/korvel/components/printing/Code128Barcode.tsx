import { StyleSheet, View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { barPath, encodeProductBarcode } from '@/apps/korvel/services/printing/productBarcode';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight } from '@/ui/tokens';

export interface Code128BarcodeProps {
  value: string;
  width?: number;
  height?: number;
  showText?: boolean;
}

function modulesOf(value: string): string | null {
  try {
    return encodeProductBarcode(value);
  } catch {
    return null;
  }
}

/** Nothing where the value has letters that scanners don't know. */
export function Code128Barcode({ value, width = 280, height = 72, showText = true }: Code128BarcodeProps) {
  const say = useVisibleText();
  const modules = modulesOf(value);
  if (!modules) return null;
  return (
    <View style={[styles.column, { width }]}>
      <View role="img" aria-label={`${say('Barcode')} ${value}`}>
        <Svg width={width} height={height} viewBox={`0 -2 ${modules.length} 60`} preserveAspectRatio="none">
          <Rect y={-2} width={modules.length} height={60} fill="#FFFFFF" />
          <Path d={barPath(modules, 56)} fill="#000000" />
        </Svg>
      </View>
      {showText ? (
        <AppText translate={false} selectable style={styles.value}>
          {value}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', gap: 4 },
  value: {
    color: colors.text,
    fontSize: 10,
    lineHeight: 14,
    fontWeight: fontWeight.bold,
    letterSpacing: 0.7,
  },
});
