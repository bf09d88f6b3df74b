import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii } from '@/ui/tokens';
import type { ChartPart } from './Ring';

export interface CompareBarsProps {
  parts: readonly ChartPart[];
  format?: (value: number) => string;
}

/** A few amounts against the largest of them: sales and what they cost. Who reads no bars has names and amounts. */
export function CompareBars({ parts, format = formatPeso }: CompareBarsProps) {
  const most = Math.max(1, ...parts.map(({ value }) => value));
  return (
    <View style={atoms.gapSm}>
      {parts.map(({ label, value, color }) => (
        <View key={label} style={atoms.gapXs}>
          <View style={atoms.line}>
            <AppText style={atoms.fill}>{label}</AppText>
            <AppText translate={false} style={styles.amount}>
              {format(value)}
            </AppText>
          </View>
          <View aria-hidden style={styles.track}>
            <View
              style={[styles.bar, { width: `${Math.max(0, value / most) * 100}%`, backgroundColor: color }]}
            />
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  amount: { fontWeight: fontWeight.bold },
  track: { height: 8, borderRadius: radii.pill, backgroundColor: colors.border, overflow: 'hidden' },
  bar: { height: 8, borderRadius: radii.pill },
});
