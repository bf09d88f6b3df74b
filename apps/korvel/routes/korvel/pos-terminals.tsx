import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelPosTerminalsRoute() {
  return <NotAvailableYet title="POS Terminals" />;
}
