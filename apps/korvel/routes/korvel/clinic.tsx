import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function ClinicRoute() {
  return <NotAvailableYet title="Patients" />;
}
