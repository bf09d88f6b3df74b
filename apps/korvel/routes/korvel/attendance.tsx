import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { AttendanceScreen } from '@/apps/korvel/screens/attendance/AttendanceScreen';

export default function KorvelAttendanceRoute() {
  return <AttendanceScreen role={useKorvelRole()} />;
}
