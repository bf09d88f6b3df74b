import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelPosMonitoringRoute() {
  return <NotAvailableYet title="Live Monitoring" />;
}
