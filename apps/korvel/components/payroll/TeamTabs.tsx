import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useScreenPath } from '@/apps/korvel/components/shell/useScreenPath';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { declaredPage } from '@/apps/korvel/services/shell/page';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { sizing, spacing } from '@/ui/tokens';

const TABS = [
  { key: 'payroll_runs', label: 'Pay run', route: '/korvel/payroll' },
  { key: 'payslips', label: 'Payslips', route: '/korvel/payroll' },
  { key: 'commissions', label: 'Commissions', route: '/korvel/payroll' },
  { key: 'attendance', label: 'Attendance', route: '/korvel/attendance' },
  { key: 'deductions', label: 'Deductions & loans', route: '/korvel/payroll' },
  { key: 'employees', label: 'Employees', route: '/korvel/employees' },
] as const;

export type TeamTab = (typeof TABS)[number]['key'];

/** The team's pages as one place: each tab leads to its page. Whoever may open one page alone sees no tabs. */
export function TeamTabs({ active }: { active: TeamTab }) {
  const here = useScreenPath();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  const { vertical } = useBusinessWorkspace();
  const tabs = TABS.filter(
    ({ key, route }) =>
      (key !== 'commissions' || vertical.hasTechnicians) &&
      declaredPage(route)?.opens.some((right) => permissions.includes(right)),
  );
  if (tabs.length < 2) return null;

  function open(key: string) {
    const route = tabs.find((tab) => tab.key === key)?.route;
    if (!route || key === active) return;
    // Within one page only the tab changes: the page keeps what it has loaded.
    if (route === here) router.setParams({ tab: key });
    else void replaceRoute(route === '/korvel/payroll' ? `${route}?tab=${key}` : route);
  }

  return (
    <View style={styles.tabs}>
      <NotebookTabs connectToNext={false} items={tabs} active={active} onChange={open} />
    </View>
  );
}

const styles = StyleSheet.create({
  tabs: {
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    paddingHorizontal: spacing.md,
  },
});
