import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fontSize, fontWeight, spacing } from '@/ui/tokens';

export interface AccountRowProps {
  /** The name as it was typed. */
  name: string;
  detail: string;
  amount: number;
  /** How it stands, in a colour that is read on white. */
  state: { label: string; color: string };
}

/** Who owes or is owed, and how late. */
export const AccountRow = ({ name, detail, amount, state }: AccountRowProps) => (
  <View style={styles.row}>
    <View style={atoms.words}>
      <AppText translate={false} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      <AppText translate="dates" muted variant="caption" numberOfLines={1}>
        {detail}
      </AppText>
    </View>
    <View style={styles.sum}>
      <AppText translate={false} style={styles.amount}>
        {formatPeso(amount)}
      </AppText>
      <AppText style={[styles.state, { color: state.color }]}>{state.label}</AppText>
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, minHeight: 60, paddingVertical: 8 },
  name: { fontSize: fontSize.bodyLarge, lineHeight: 19, fontWeight: fontWeight.semibold },
  sum: { alignItems: 'flex-end' },
  amount: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  state: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
});
