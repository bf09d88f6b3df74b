import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { encodeCode128B } from '@/apps/korvel/services/printing/code128';
import { AppText } from '@/ui/AppText';

export interface Code128BarcodeProps {
  value: string;
  width?: number;
  height?: number;
}

function barsOf(value: string): { modules: number; path: string } | null {
  try {
    const modules = encodeCode128B(value);
    const bars = [...modules.matchAll(/1+/g)].map(
      ({ index, 0: bar }) => `M${index} 0h${bar.length}v1h-${bar.length}z`,
    );
    return { modules: modules.length, path: bars.join('') };
  } catch {
    return null;
  }
}

/** Nothing where the value has letters that scanners don't know. */
export function Code128Barcode({ value, width = 280, height = 72 }: Code128BarcodeProps) {
  const bars = barsOf(value);
  if (!bars) return null;
  return (
    <View style={{ width, alignItems: 'center' }}>
      <Svg
        width={width}
        height={height}
        viewBox={`0 0 ${bars.modules} 1`}
        preserveAspectRatio="none"
        aria-hidden
      >
        <Path d={bars.path} fill="#000000" />
      </Svg>
      <AppText translate={false} selectable variant="caption">
        {value}
      </AppText>
    </View>
  );
}
