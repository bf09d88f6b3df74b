import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Card } from '@/ui/planner/Card';

export interface MetricCardProps {
  label: string;
  value: string;
  /** The colour of the figure. */
  tone?: string;
  /** The colour in which a chart beside it has the figure. */
  dot?: string;
}

/** Shares its row with its neighbours. */
export function MetricCard({ label, value, tone, dot }: MetricCardProps) {
  return (
    <Card style={styles.card}>
      <View style={styles.label}>
        {dot ? <View style={[styles.dot, { backgroundColor: dot }]} /> : null}
        <AppText variant="caption" muted>
          {label}
        </AppText>
      </View>
      <AppText variant="heading" numberOfLines={1} adjustsFontSizeToFit style={tone ? { color: tone } : null}>
        {value}
      </AppText>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { flexGrow: 1, flexBasis: '40%', minWidth: 150, gap: 4, padding: 14 },
  label: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
