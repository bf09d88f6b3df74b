import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelPayrollRoute() {
  return <NotAvailableYet title="Payroll" />;
}
