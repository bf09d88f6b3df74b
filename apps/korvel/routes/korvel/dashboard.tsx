import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { DashboardHomeScreen } from '@/apps/korvel/screens/dashboard/DashboardHomeScreen';

export default function KorvelDashboardRoute() {
  return <DashboardHomeScreen role={useKorvelRole()} />;
}
