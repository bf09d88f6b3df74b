import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelPosRoute() {
  return <NotAvailableYet title="POS" />;
}
