import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';

export default function KorvelMembershipRoute() {
  return <NotAvailableYet title="Membership" />;
}
