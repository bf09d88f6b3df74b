import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';

const meanwhile = {
  text: 'Until then, search the sales for the name of whoever did the service.',
  label: 'Go to the sales',
  route: '/korvel/transactions',
};

// Stand-in: commissions have no screen yet. Services and what they use up are those of the inventory.
export default function BrelisRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  const role = useKorvelRole();
  return tab === 'commissions' ? (
    <NotAvailableYet title="Services & Commissions" meanwhile={meanwhile} />
  ) : (
    <InventoryShellScreen role={role} initialTab="services" />
  );
}
