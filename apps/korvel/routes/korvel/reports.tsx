import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ReportsScreen } from '@/apps/korvel/screens/reports/ReportsScreen';

export default function KorvelReportsRoute() {
  return <ReportsScreen role={useKorvelRole()} />;
}
