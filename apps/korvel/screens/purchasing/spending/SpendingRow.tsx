import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface SpendingRowProps {
  icon: LineIcon;
  color: string;
  /** The title as it was typed. */
  title: string;
  /** Says in its colour how late it is, or that it is paid. */
  state?: { label: string; color: string };
  detail?: string;
  amount: number;
  /** Before the amount. */
  mark?: ReactNode;
}

/** Money that went, or has to go: what for, how, and how much. */
export const SpendingRow = ({ icon: Icon, color, title, state, detail, amount, mark }: SpendingRowProps) => (
  <View style={styles.row}>
    <View aria-hidden style={[styles.icon, { backgroundColor: `${color}22` }]}>
      <Icon size={20} color={color} />
    </View>
    <View style={styles.content}>
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={2} style={styles.title}>
          {title}
        </AppText>
        <View style={styles.line}>
          {state ? <AppText style={[styles.state, { color: state.color }]}>{state.label}</AppText> : null}
          {detail ? (
            <AppText numberOfLines={2} style={styles.detail}>
              {detail}
            </AppText>
          ) : null}
        </View>
      </View>
      <View style={atoms.line}>
        {mark}
        <AppText translate={false} style={styles.amount}>
          {formatPeso(amount)}
        </AppText>
      </View>
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm + 2, minHeight: 60, paddingVertical: 8 },
  icon: { width: 40, height: 40, borderRadius: radii.md, alignItems: 'center', justifyContent: 'center' },
  // Beside a button on a phone, the sum stands below the name, which would be two syllables otherwise.
  content: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: spacing.sm,
  },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 120, minWidth: 0, gap: 2 },
  title: { fontSize: fontSize.bodyLarge, lineHeight: 18, fontWeight: fontWeight.semibold },
  line: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
  state: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  detail: { flexShrink: 1, color: colors.textMuted, fontSize: 12, lineHeight: 16 },
  amount: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
