import { ScrollView, StyleSheet, View } from 'react-native';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import type { SupplyReportDay } from '@/apps/korvel/services/supplies/supplyReport';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

const HEIGHT = 150;
const SHADES = { stock: '#CBD5E1', replenished: '#14A38B', consumed: '#E52D57' };

interface SupplyDaysProps {
  days: readonly SupplyReportDay[];
  chosen?: string;
  onChoose: (date: string) => void;
}

/** Draws each day's stock at closing, with what came in and what was used. */
export function SupplyDays({ days, chosen, onChoose }: SupplyDaysProps) {
  const isTracked = days.some(({ stock, replenished }) => stock > 0 || replenished > 0);
  const partsOf = ({ stock, replenished, consumed }: SupplyReportDay) => [
    ...(isTracked
      ? [
          { key: 'stock' as const, value: Math.max(0, stock) },
          { key: 'replenished' as const, value: Math.max(0, replenished) },
        ]
      : []),
    { key: 'consumed' as const, value: Math.max(0, consumed) },
  ];
  const most = Math.max(1, ...days.map((day) => partsOf(day).reduce((sum, { value }) => sum + value, 0)));
  const legend = [
    ...(isTracked
      ? [
          { key: 'stock' as const, label: 'Stock' },
          { key: 'replenished' as const, label: 'Replenished' },
        ]
      : []),
    { key: 'consumed' as const, label: 'Consumed' },
  ];
  return (
    <KitSectionCard title={isTracked ? 'Daily stock movement' : 'Ingredients consumed per day'}>
      <AppText muted>
        {isTracked
          ? 'Closing stock vs replenished vs recipe-consumed quantity per day'
          : 'Stock quantities are not tracked yet, so this chart shows recipe consumption only.'}
      </AppText>
      {days.length === 0 ? (
        <AppText>No ingredient consumption in this period.</AppText>
      ) : (
        <>
          <View style={atoms.wrapMd}>
            {legend.map(({ key, label }) => (
              <View key={key} style={atoms.line}>
                <View style={[styles.dot, { backgroundColor: SHADES[key] }]} />
                <AppText variant="caption">{label}</AppText>
              </View>
            ))}
          </View>
          <ScrollView horizontal contentContainerStyle={styles.days}>
            {days.map((day) => (
              <Tappable
                key={day.date}
                {...markChosen(chosen === day.date)}
                role="button"
                aria-label={fillText('Show supply details for {date}', { date: day.date })}
                onPress={() => onChoose(day.date)}
                hoveredStyle={atoms.softer}
                style={[styles.day, chosen === day.date && atoms.soft]}
              >
                <View style={styles.bar}>
                  {partsOf(day).map(({ key, value }) => (
                    <View
                      key={key}
                      style={{
                        height: value > 0 ? Math.max(2, (value / most) * HEIGHT) : 0,
                        backgroundColor: SHADES[key],
                      }}
                    />
                  ))}
                </View>
                <AppText translate={false} variant="caption">
                  {day.date.slice(5)}
                </AppText>
                <AppText translate={false} muted variant="caption">
                  {formatQuantity(isTracked ? day.stock : day.consumed)}
                </AppText>
              </Tappable>
            ))}
          </ScrollView>
          <AppText muted variant="caption">
            Tap a bar for recipe details.
          </AppText>
        </>
      )}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  dot: { width: 10, height: 10, borderRadius: 5 },
  days: { flexGrow: 1, gap: spacing.xs },
  day: { flexGrow: 1, minWidth: 48, maxWidth: 90, alignItems: 'center', padding: 4, borderRadius: radii.md },
  bar: {
    width: 26,
    height: HEIGHT + 4,
    justifyContent: 'flex-end',
    borderRadius: 4,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
});
