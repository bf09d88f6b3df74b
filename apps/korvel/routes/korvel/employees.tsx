import { EmployeesScreen } from '@/apps/korvel/screens/employees/EmployeesScreen';

export default function KorvelEmployeesRoute() {
  return <EmployeesScreen />;
}
