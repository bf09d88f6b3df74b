import { lazy, Suspense, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { isOnPayroll } from '@/apps/korvel/offline/employees/employeeRules';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { ShellIcChevronRight } from '@/ui/icons/shellIcons';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

/** Few open it, and Home is everybody's first screen. */
const ScheduleForm = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/payroll/deductions/ScheduleDialogs')).ScheduleForm,
}));

const KINDS = ['Cash advance', 'Loan', 'Other deduction'] as const;

function Form({ branch, onClose }: { branch: BranchScope; onClose: () => void }) {
  const { value: people } = useLoaded({
    of: branch,
    domains: ['employees'],
    async load() {
      const { employeeService } = await import('@/apps/korvel/services/employees/employeeService');
      return (await employeeService.listEmployees(branch.businessId, branch.branchId)).filter(isOnPayroll);
    },
  });
  return people ? <ScheduleForm branch={branch} people={people} kinds={KINDS} onClose={onClose} /> : null;
}

/** A cash advance is noted down as it is handed out, without a way through the payroll. */
export function PayDeduction({ branch }: { branch: BranchScope }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Tappable
        {...opensDialog}
        onPress={() => setOpen(true)}
        hoveredStyle={atoms.softer}
        style={[atoms.lineMd, styles.card]}
      >
        <Image source={menuPictures.payroll} resizeMode="contain" aria-hidden style={styles.picture} />
        <View style={atoms.words}>
          <AppText style={atoms.bold}>Payroll Deduction</AppText>
          <AppText muted>Cash advance, loan or other deduction</AppText>
        </View>
        <ShellIcChevronRight color={colors.textMuted} size={18} />
      </Tappable>
      {isOpen ? (
        <Suspense fallback={null}>
          <Form branch={branch} onClose={() => setOpen(false)} />
        </Suspense>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  card: { padding: spacing.md, borderRadius: radii.lg, ...cardSurface },
  picture: { width: 40, height: 40 },
});
