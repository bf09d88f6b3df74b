import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { mixColors } from '@/ui/colorMix';
import { useKorvelDenseLayout } from '@/ui/context/denseLayout';
import { KitStatCard } from './KitStatCard';
import type { KitStat } from './kitStat';
import { statGridSizing } from './statGridSizing';

export interface KitStatGridProps {
  stats: readonly KitStat[];
  /** Accepted, without effect: all cards share one row. */
  maxPerRow?: number;
  vertical?: boolean;
}

/** Where nobody chose one: the figures of all pages stand on a breath of their colour. */
const groundOf = (color: string) => mixColors(color, '#FFFFFF', 0.92);

export function KitStatGrid({ stats, vertical = false }: KitStatGridProps) {
  const dense = useKorvelDenseLayout();
  const { width } = useWindowDimensions();
  const { compact, tight, gap } = statGridSizing(width, stats.length);
  return (
    <View style={[vertical ? styles.column : styles.row, { gap }]}>
      {stats.map((stat) => (
        <View key={stat.label} style={vertical ? styles.fullWidth : atoms.fill}>
          <KitStatCard
            stat={{ ...stat, soft: stat.soft ?? groundOf(stat.color) }}
            compact={compact}
            tight={tight}
            dense={dense}
          />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', width: '100%' },
  column: { width: '100%' },
  fullWidth: { width: '100%' },
});
