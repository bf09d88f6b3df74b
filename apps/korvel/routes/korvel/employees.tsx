import { useLocalSearchParams } from 'expo-router';
import { EmployeesScreen } from '@/apps/korvel/screens/employees/EmployeesScreen';

export default function KorvelEmployeesRoute() {
  const { show } = useLocalSearchParams<{ show?: string }>();
  return <EmployeesScreen key={show} shows={show} />;
}
