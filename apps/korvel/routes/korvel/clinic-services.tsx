import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function ClinicServicesRoute() {
  return <NotAvailableYet title="Services & Providers" />;
}
