import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelAttendanceRoute() {
  return <NotAvailableYet title="Attendance" />;
}
