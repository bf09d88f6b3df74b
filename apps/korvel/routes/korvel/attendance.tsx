import { AttendanceScreen } from '@/apps/korvel/screens/attendance/AttendanceScreen';

export default function KorvelAttendanceRoute() {
  return <AttendanceScreen />;
}
