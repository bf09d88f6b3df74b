import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { RolesScreen } from '@/apps/korvel/screens/employees/RolesScreen';

export default function KorvelRolesRoute() {
  const { employeeId } = useLocalSearchParams<{ employeeId?: string | string[] }>();
  const chosen = [employeeId].flat()[0];
  return <RolesScreen key={chosen} role={useKorvelRole()} employeeId={chosen} />;
}
