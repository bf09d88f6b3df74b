import { useLocalSearchParams } from 'expo-router';
import { RolesScreen } from '@/apps/korvel/screens/employees/RolesScreen';

export default function KorvelRolesRoute() {
  const { employeeId } = useLocalSearchParams<{ employeeId?: string | string[] }>();
  const chosen = [employeeId].flat()[0];
  return <RolesScreen key={chosen} employeeId={chosen} />;
}
