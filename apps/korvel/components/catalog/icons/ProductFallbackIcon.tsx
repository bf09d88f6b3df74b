import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, Path, RadialGradient, Rect, Stop } from 'react-native-svg';
import {
  getProductIcon,
  getProductIconPalette,
  nameOfIcon,
  type ProductIconPalette,
} from '@/apps/korvel/services/catalog/productIcons';
import { fillText } from '@/platform/values/filledText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { iconStrokes } from './iconStrokes';

export interface ProductFallbackIconProps {
  iconKey?: string;
  size?: number;
  /** The colour of the symbol's main line. */
  color?: string;
  /** Draws the symbol in grey. */
  neutral?: boolean;
  /** A white outline alone, for a coloured ground. */
  minimal?: boolean;
}

const grey: ProductIconPalette = {
  glow: '#F1F1EE',
  body: '#D1D3D0',
  edge: '#AEB3AF',
  symbolLight: '#FFFFFF',
  symbol: '#FFFFFF',
  symbolDark: '#FFFFFF',
};

/** Stands for a product that has no photo. */
export function ProductFallbackIcon({
  iconKey,
  size = 28,
  color,
  neutral = false,
  minimal = false,
}: ProductFallbackIconProps) {
  const instance = useId().replace(/[^\w-]/g, '');
  const say = useVisibleText();
  if (minimal) return <BagOutline size={size} />;
  const icon = getProductIcon(iconKey);
  const { key } = icon;
  const palette = neutral ? grey : getProductIconPalette(key);
  const gradient = `product-glass-${key}-${instance}`;
  return (
    <View
      role="img"
      aria-label={say(fillText('{what} product icon', { what: nameOfIcon(icon, say) }))}
      style={[
        styles.tile,
        {
          borderRadius: size * 0.27,
          shadowColor: palette.edge,
          shadowOffset: { width: 0, height: Math.max(1, size * 0.07) },
          shadowRadius: Math.max(2, size * 0.1),
        },
      ]}
    >
      <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" style={styles.drawing}>
        <Defs>
          <RadialGradient id={gradient} cx="29%" cy="20%" rx="96%" ry="96%" fx="25%" fy="16%">
            <Stop offset="0" stopColor={palette.glow} stopOpacity={0.98} />
            <Stop offset="0.55" stopColor={palette.body} />
            <Stop offset="1" stopColor={palette.edge} />
          </RadialGradient>
        </Defs>
        <Rect
          x={0.35}
          y={0.35}
          width={23.3}
          height={23.3}
          rx={6.5}
          fill={`url(#${gradient})`}
          stroke="#FFFFFF"
          strokeOpacity={0.82}
          strokeWidth={1.45}
        />
        {iconStrokes(key, palette, color).map((stroke) => (
          <Path
            key={`${stroke.d}${stroke.strokeWidth}`}
            {...stroke}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        ))}
      </Svg>
    </View>
  );
}

function BagOutline({ size }: { size: number }) {
  const say = useVisibleText();
  return (
    <Svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      role="img"
      aria-label={say('No product image')}
    >
      <Path
        d="M7 9.5h10l-1 8H8zM9 9.5a3 3 0 0 1 6 0"
        stroke="#FFFFFF"
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
}

const styles = StyleSheet.create({
  tile: { shadowOpacity: 0.34, elevation: 5, overflow: 'visible' },
  drawing: { overflow: 'visible' },
});
