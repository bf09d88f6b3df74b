import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { sentThrough } from '@/apps/korvel/components/sync/sentThrough';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Remittance, RemittanceReviewDecision } from '@/apps/korvel/offline/cash/types';
import { employeesOf } from '@/apps/korvel/offline/employees/employeeCache';
import { isOnPayroll, isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import { advancesAround } from '@/apps/korvel/services/remittance/cashAdvances';
import { chargeableShortage, reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const TOLD: Record<RemittanceReviewDecision, string> = {
  approve_no_deduction:
    'Remittance approved with no payroll deduction. Saved on this device; cloud sync will continue automatically.',
  approve_payroll_deduction:
    'Remittance approved and linked to payroll deduction. Saved on this device; cloud sync will continue automatically.',
  disapprove_no_remittance:
    'Remittance disapproved because no remittance was made. Saved on this device; cloud sync will continue automatically.',
};

/** Lists employees of the branch whose cash it was: nobody else's pay may be charged. */
async function listEmployees({ businessId, branchId, shift, createdBy }: Remittance) {
  const eligible = (await employeesOf(businessId, branchId)).filter(
    // Who is paid by somebody else has no pay here to take it from.
    (employee) => isOnPayroll(employee) && !isSeparated(employee),
  );
  const isCashier = ({ id, userAccountId }: (typeof eligible)[number]) =>
    id === shift.cashierId ||
    (userAccountId !== undefined && (userAccountId === shift.cashierId || userAccountId === createdBy));
  const likely = eligible.find(isCashier) ?? (eligible.length === 1 ? eligible[0] : undefined);
  return {
    options: eligible.map(({ id, fullName }) => ({ key: id, label: fullName, isName: true })),
    likely: likely?.id,
  };
}

export interface DecisionDialogProps {
  remittance: Remittance;
  onClose: () => void;
}

/** The owner's one and final word about a hand-over. */
export function DecisionDialog({ remittance, onClose }: DecisionDialogProps) {
  const { businessId, branchId, id } = remittance;
  const [decision, setDecision] = useState<RemittanceReviewDecision>('approve_no_deduction');
  const [picked, setPicked] = useState<string>();
  const [failure, setFailure] = useState<UserFacingError>();
  const { action, act } = useAction<'decide'>();
  const { value: employees } = useLoaded({
    of: { businessId, branchId, id },
    domains: ['employees'],
    load: () => listEmployees(remittance),
  });
  // Only whoever may see wages has these advances.
  const { value: advances = [] } = useLoaded({
    of: { businessId, branchId, id },
    domains: ['payroll'],
    load: () => advancesAround(remittance),
  });
  const chargeable = chargeableShortage(remittance);
  // Nobody pays for a shortage that a colleague has handed over in their name.
  const sender = sentThrough(remittance.sentBy, remittance.shift.cashierId);
  const mayCharge = chargeable > 0;
  const employeeId = picked ?? employees?.likely;

  const options: ReadonlyArray<{
    key: RemittanceReviewDecision;
    title: string;
    detail: string;
    disabled?: boolean;
  }> = [
    {
      key: 'approve_no_deduction',
      title: 'Approve — no deduction to payroll',
      detail: 'Accept the remittance without charging the employee.',
    },
    {
      key: 'approve_payroll_deduction',
      title: 'Approve — deduct to payroll',
      detail:
        chargeable === 0
          ? 'Available only for a recorded remittance shortage.'
          : fillText('Create a one-time payroll deduction for {amount}.', {
              amount: formatPeso(chargeable),
            }),
      disabled: !mayCharge,
    },
    {
      key: 'disapprove_no_remittance',
      title: 'Disapprove — no remittance made',
      detail: 'Record that the remittance was not made.',
    },
  ];

  const decide = () =>
    act('decide', async () => {
      setFailure(undefined);
      try {
        await reviewRemittance(businessId, id, { decision, payrollEmployeeId: employeeId });
      } catch (error) {
        setFailure(classifyUserFacingError(error, 'Owner review failed. Refresh and try again.'));
        return;
      }
      onClose();
      void notify(TOLD[decision]);
    });

  return (
    <KeyboardSafeFormModal
      visible
      title="Owner remittance decision"
      subtitle="Choose one final outcome. No other remittance outcomes are available."
      preferredHeight="content"
      onClose={onClose}
      footer={
        <KitButton
          label="Confirm owner decision"
          tone={decision === 'disapprove_no_remittance' ? 'danger' : 'primary'}
          onPress={decide}
          disabled={decision === 'approve_payroll_deduction' && !employeeId}
          busy={action !== null}
          style={atoms.grow}
        />
      }
    >
      <View role="radiogroup" style={atoms.gapMd}>
        {options.map(({ key, title, detail, disabled }) => (
          <Tappable
            key={key}
            {...markChosen(decision === key)}
            disabled={disabled}
            onPress={() => setDecision(key)}
            style={[styles.option, decision === key && styles.chosen, disabled && styles.disabled]}
          >
            <AppText style={atoms.semibold}>{title}</AppText>
            <AppText muted>{detail}</AppText>
          </Tappable>
        ))}
        {decision !== 'approve_payroll_deduction' ? null : employees?.options.length === 0 ? (
          <AppText muted>
            Nobody of this branch is in payroll yet. Open the employee under Employees & Payroll and include
            them first.
          </AppText>
        ) : (
          <AdaptiveOptionSelector
            accessibilityLabel="Employee to deduct"
            placeholder="Employee to deduct"
            options={employees?.options ?? []}
            selectedKey={employeeId}
            onSelect={setPicked}
          />
        )}
        {decision === 'approve_payroll_deduction'
          ? advances.map(({ id: advance, employeeName: name, total = 0 }) => (
              <AppText key={advance} style={atoms.danger}>
                {fillText('{name} was lent {amount} that day. Is that what is missing?', {
                  name,
                  amount: formatPeso(total),
                })}
              </AppText>
            ))
          : null}
        {sender ? <AppText muted>{sender}</AppText> : null}
        {failure ? <UserFacingErrorCard {...failure} onDismiss={() => setFailure(undefined)} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  option: {
    gap: 3,
    padding: spacing.lg,
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: colors.brand, backgroundColor: colors.accentSofter },
  disabled: { opacity: 0.5 },
});
