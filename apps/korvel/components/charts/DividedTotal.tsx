import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface TotalPart {
  key: string;
  label: string;
  amount: number;
  color: string;
}

export interface DividedTotalProps {
  label: string;
  /** Says what the total is of: the days, say. */
  note?: string;
  /** Absent: it is still being counted. */
  total: number | undefined;
  parts: readonly TotalPart[];
  /** Each part stands on a line of its own, with its share. Else all parts keep their place, so that nothing below moves. */
  isList?: boolean;
  /** Shows what a part is made of. */
  onOpen?: (key: string) => void;
}

/** One sum, and one bar that says what it is made of. */
export function DividedTotal({ label, note, total, parts, isList = false, onOpen }: DividedTotalProps) {
  const shown = parts.filter(({ amount }) => amount > 0);
  const whole = shown.reduce((sum, { amount }) => sum + amount, 0);
  return (
    <KitSectionCard>
      <View style={atoms.lineMd}>
        <AppText style={[styles.label, atoms.fill]}>{label}</AppText>
        {note ? (
          <AppText translate="dates" muted variant="caption">
            {note}
          </AppText>
        ) : null}
      </View>
      <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.total}>
        {total === undefined ? '…' : formatPeso(total)}
      </AppText>
      {shown.length > 0 || !isList ? (
        <View aria-hidden style={[styles.bar, shown.length === 0 && styles.empty]}>
          {shown.map(({ key, amount, color }) => (
            <View key={key} style={{ flexGrow: amount, flexBasis: 0, backgroundColor: color }} />
          ))}
        </View>
      ) : null}
      <View style={isList ? styles.list : styles.legend}>
        {(isList ? shown : parts).map((part) => (
          <Tappable
            key={part.key}
            disabled={!onOpen}
            onPress={() => onOpen?.(part.key)}
            hoveredStyle={atoms.softer}
            style={isList ? styles.line : styles.part}
          >
            <View style={[atoms.line, isList && atoms.fill]}>
              <View style={[styles.dot, { backgroundColor: part.color }]} />
              <AppText numberOfLines={1} style={[styles.name, isList && styles.strongName]}>
                {part.label}
              </AppText>
            </View>
            {isList ? (
              <AppText translate={false} style={styles.share}>
                {`${Math.round((100 * part.amount) / whole)}%`}
              </AppText>
            ) : null}
            <AppText translate={false} style={[styles.amount, isList && styles.listAmount]}>
              {total === undefined ? '…' : formatPeso(part.amount)}
            </AppText>
          </Tappable>
        ))}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  label: { color: colors.textMuted, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
  total: {
    color: colors.text,
    fontSize: 38,
    lineHeight: 48,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  bar: {
    flexDirection: 'row',
    gap: 2,
    height: 10,
    marginTop: spacing.xs,
    borderRadius: radii.pill,
    overflow: 'hidden',
  },
  empty: { backgroundColor: colors.border },
  legend: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: spacing.lg },
  part: { paddingTop: spacing.sm, minWidth: 0, flexShrink: 1, borderRadius: radii.sm },
  list: { paddingTop: spacing.xs },
  line: { flexDirection: 'row', alignItems: 'center', minHeight: 28, borderRadius: radii.sm },
  dot: { width: 8, height: 8, borderRadius: radii.pill },
  name: { flexShrink: 1, color: colors.neutralText, fontSize: 12, lineHeight: 16 },
  strongName: { color: colors.text, fontSize: fontSize.body, lineHeight: 18 },
  share: {
    width: 44,
    color: colors.textMuted,
    fontSize: 12,
    textAlign: 'right',
    fontVariant: ['tabular-nums'],
  },
  amount: {
    fontSize: fontSize.bodyLarge,
    lineHeight: 20,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  listAmount: { minWidth: 92, textAlign: 'right', fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
