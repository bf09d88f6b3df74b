import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { EmployeesScreen } from '@/apps/korvel/screens/employees/EmployeesScreen';

export default function KorvelEmployeesRoute() {
  return <EmployeesScreen role={useKorvelRole()} />;
}
