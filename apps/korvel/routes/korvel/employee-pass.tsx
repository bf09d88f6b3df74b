import { useLocalSearchParams } from 'expo-router';
import { EmployeePassPage } from '@/apps/korvel/screens/employees/EmployeePassPage';

export default function EmployeePassRoute() {
  const { pass = '' } = useLocalSearchParams<{ pass?: string }>();
  return <EmployeePassPage key={pass} pass={pass} />;
}
