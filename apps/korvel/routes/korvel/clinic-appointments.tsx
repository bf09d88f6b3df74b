import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function ClinicAppointmentsRoute() {
  return <NotAvailableYet />;
}
