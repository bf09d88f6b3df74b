import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelReportsRoute() {
  return <NotAvailableYet title="Reports" />;
}
