import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { EmployeesScreen } from '@/apps/korvel/screens/employees/EmployeesScreen';

// Stand-in: wages have no screen yet; the menu and the links of notices lead to the people they are paid to.
export default function KorvelPayrollRoute() {
  return <EmployeesScreen role={useKorvelRole()} />;
}
