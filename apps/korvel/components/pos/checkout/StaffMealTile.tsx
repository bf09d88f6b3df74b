import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { StaffPayrollSelection } from '@/apps/korvel/services/pos/payments/staffMeals';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useMealPin } from './useMealPin';

interface StaffMealTileProps {
  branch: BranchScope;
  employees: ReadonlyArray<{ id: string; fullName: string }>;
  chosen?: StaffPayrollSelection;
  disabled: boolean;
  onChoose: (employee: StaffPayrollSelection) => void;
}

/** Whoever works here may take a meal on their next wage. */
export function StaffMealTile({ branch, employees, chosen, disabled, onChoose }: StaffMealTileProps) {
  const [isOpen, setOpen] = useState(false);
  const { agree, prompt } = useMealPin(branch);
  return (
    <>
      <Tappable
        {...markChosen(chosen !== undefined)}
        role="button"
        aria-label="Staff food payroll deduction"
        disabled={disabled}
        onPress={() => setOpen(true)}
        style={[styles.tile, chosen && atoms.chosen]}
      >
        <AppText translate={false} style={styles.badge}>
          ID
        </AppText>
        <AppText translate={!chosen} numberOfLines={2} style={styles.label}>
          {chosen?.employeeName ?? 'Staff Food'}
        </AppText>
      </Tappable>
      <ChoiceMenu
        visible={isOpen}
        title="Staff Food"
        closeName="Close"
        choices={employees.map(({ id, fullName }) => ({
          key: id,
          label: fullName,
          async onPress() {
            setOpen(false);
            const employee = { employeeId: id, employeeName: fullName };
            if (await agree(employee)) onChoose(employee);
          },
        }))}
        onClose={() => setOpen(false)}
      />
      {prompt}
    </>
  );
}

interface StaffMealNoticeProps {
  staff: StaffPayrollSelection;
  due: number;
  onRemove: () => void;
}

export function StaffMealNotice({ staff, due, onRemove }: StaffMealNoticeProps) {
  return (
    <View style={styles.notice}>
      <AppText style={atoms.bold}>Payroll deduction selected</AppText>
      <AppText>
        {fillText(
          '{amount} will be charged to {name} as a one-time payroll deduction and linked to this transaction.',
          { amount: formatPeso(due), name: staff.employeeName },
        )}
      </AppText>
      <KitButton label="Remove" tone="quiet" compact onPress={onRemove} />
    </View>
  );
}

const styles = StyleSheet.create({
  tile: {
    flexBasis: '31%',
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  badge: {
    paddingHorizontal: 5,
    borderRadius: radii.sm,
    backgroundColor: colors.accentSoft,
    color: colors.brandDark,
    fontWeight: fontWeight.bold,
  },
  label: { flex: 1, fontSize: 12, lineHeight: 15, fontWeight: fontWeight.semibold },
  notice: {
    gap: spacing.xs,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
});
