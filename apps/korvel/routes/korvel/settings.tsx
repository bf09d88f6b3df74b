import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelSettingsRoute() {
  return <NotAvailableYet title="Settings" />;
}
