import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { EmployeePortalView } from '@/apps/korvel/services/employees/employeePublicPassService';
import { payLineText } from '@/apps/korvel/services/payroll/payLineText';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

interface AmountProps {
  label: string;
  amount: number;
  isTotal?: boolean;
}

const Amount = ({ label, amount, isTotal = false }: AmountProps) => (
  <View style={styles.amount}>
    <AppText style={[styles.label, isTotal && styles.total]}>{label}</AppText>
    <AppText translate={false} style={[styles.money, isTotal && styles.total]}>
      {formatPeso(amount)}
    </AppText>
  </View>
);

/** What an employee was paid, each line of it, and what they still owe. */
export function OwnPayslips({ view: { payslips, loan_balance: loans } }: { view: EmployeePortalView }) {
  const say = useVisibleText();
  const [openId, setOpenId] = useState(payslips[0]?.id);
  return (
    <KitSectionCard title="Your pay">
      {payslips.length === 0 ? <AppText muted>No pay was released yet.</AppText> : null}
      {payslips.map(({ id, from, to, net, lines }, index) => (
        <View key={id}>
          <KitListRow
            translate={false}
            title={[...new Set([from, to])].map(dayText).join(' – ')}
            right={formatPeso(net)}
            onPress={() => setOpenId(openId === id ? undefined : id)}
            last={openId === id || index === payslips.length - 1}
          />
          {openId === id ? (
            <View style={styles.lines}>
              {lines.map(({ label, date, amount, is_deduction }, place) => (
                <Amount
                  // biome-ignore lint/suspicious/noArrayIndexKey: a released payslip never changes.
                  key={place}
                  label={payLineText(label, date, say)}
                  amount={is_deduction ? -amount : amount}
                />
              ))}
              <Amount label="Take-home pay" amount={net} isTotal />
            </View>
          ) : null}
        </View>
      ))}
      {loans > 0 ? (
        <AppText muted style={styles.loans}>
          {fillText('You still owe {amount} of your loans.', { amount: formatPeso(loans) })}
        </AppText>
      ) : null}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  lines: { gap: spacing.xs, paddingBottom: spacing.md, paddingHorizontal: spacing.sm },
  amount: { flexDirection: 'row', justifyContent: 'space-between', gap: spacing.md },
  label: { flexShrink: 1 },
  money: { flexShrink: 0 },
  total: { fontWeight: fontWeight.bold, color: colors.text },
  loans: { marginTop: spacing.sm },
});
