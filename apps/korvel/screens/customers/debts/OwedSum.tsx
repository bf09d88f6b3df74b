import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { dueChipOf } from '@/apps/korvel/screens/customers/utang/dueChip';
import type { Debt, Owed } from '@/apps/korvel/services/customers/customerDebts';
import { utangDebtPart } from '@/apps/korvel/services/customers/utangDebtPart';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ShellIcChevronRight } from '@/ui/icons/shellIcons';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

const chipOf = ({ amount, dueDate }: Pick<Debt, 'amount' | 'dueDate'>) =>
  dueChipOf({ balance: amount, dueDate });

interface OwedSumProps {
  branch: BranchScope;
  customerId: string;
  owed: Owed;
  /** Opens the customer's utang where they are shown; null: it stands beside this sum. Absent: its page opens, as those of all other debts do. */
  onUtang?: (() => void) | null;
}

/** What a customer owes, and what it is made of: each part leads to where it is paid. */
export function OwedSum({ onUtang, ...of }: OwedSumProps) {
  const { total, debts } = of.owed;
  const [first, ...others] = debts;
  if (!first) return null;
  const opening = ({ part }: Debt) =>
    part === utangDebtPart && onUtang
      ? onUtang
      : () => void pushRoute(part.collectedAt(of.customerId, of.branch));
  if (others.length === 0) {
    const { part, amount, dueDate } = first;
    return <OwedFigure label={part.label} amount={amount} dueDate={dueDate} onPress={opening(first)} />;
  }
  const listed = onUtang === null ? debts.filter(({ part }) => part !== utangDebtPart) : debts;
  return (
    <View>
      <OwedFigure label="Owes" amount={total} />
      {listed.map((debt, index) => (
        <KitListRow
          key={debt.part.label}
          title={debt.part.label}
          right={formatPeso(debt.amount)}
          chip={<KitStatusChip {...chipOf(debt)} />}
          last={index === listed.length - 1}
          onPress={opening(debt)}
        />
      ))}
    </View>
  );
}

interface OwedFigureProps {
  label: string;
  amount: number;
  dueDate?: string;
  /** Absent for a sum, whose parts are due on days of their own. */
  onPress?: () => void;
}

export const OwedFigure = ({ label, amount, dueDate, onPress }: OwedFigureProps) => {
  const words = (
    <View style={atoms.fill}>
      <AppText muted>{label}</AppText>
      <AppText translate={false} style={styles.amount}>
        {formatPeso(amount)}
      </AppText>
    </View>
  );
  return onPress ? (
    <Tappable onPress={onPress} style={styles.figure}>
      {words}
      <KitStatusChip {...chipOf({ amount, dueDate })} />
      <ShellIcChevronRight color={colors.textMuted} size={18} />
    </Tappable>
  ) : (
    <View style={styles.figure}>{words}</View>
  );
};

const styles = StyleSheet.create({
  figure: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSofter,
  },
  amount: { fontSize: fontSize.title, lineHeight: 26, fontWeight: fontWeight.bold },
});
