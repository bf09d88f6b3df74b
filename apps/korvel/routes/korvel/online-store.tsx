import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelOnlineRoute() {
  return <NotAvailableYet />;
}
