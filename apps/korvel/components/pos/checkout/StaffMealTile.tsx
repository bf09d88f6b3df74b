import { lazy, Suspense, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { StaffPayrollSelection } from '@/apps/korvel/services/pos/payments/staffMeals';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Plus } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useMealPin } from './useMealPin';

const NewStaffDialog = lazy(() => import('./NewStaffDialog'));

interface StaffMealTileProps {
  branch: BranchScope;
  employees: ReadonlyArray<{ id: string; fullName: string }>;
  chosen?: StaffPayrollSelection;
  disabled: boolean;
  onChoose: (employee: StaffPayrollSelection) => void;
}

/** Charges a meal to somebody who works here: it comes off their next wage. */
export function StaffMealTile({ branch, employees, chosen, disabled, onChoose }: StaffMealTileProps) {
  const [isOpen, setOpen] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const mayAdd = useCan('payroll.create');
  const { agree, prompt } = useMealPin(branch);
  async function choose({ id, fullName }: { id: string; fullName: string }) {
    const employee = { employeeId: id, employeeName: fullName };
    if (await agree(employee)) onChoose(employee);
  }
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
        choices={[
          ...employees.map((employee) => ({
            key: employee.id,
            label: employee.fullName,
            isName: true,
            onPress() {
              setOpen(false);
              void choose(employee);
            },
          })),
          ...(mayAdd
            ? [
                {
                  key: 'new',
                  label: 'New staff member',
                  icon: <Plus size={18} color={colors.brand} />,
                  onPress() {
                    setOpen(false);
                    setAdding(true);
                  },
                },
              ]
            : []),
        ]}
        onClose={() => setOpen(false)}
      />
      {isAdding ? (
        <Suspense>
          <NewStaffDialog
            branch={branch}
            staff={employees}
            onAdded={choose}
            onClose={() => setAdding(false)}
          />
        </Suspense>
      ) : null}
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
