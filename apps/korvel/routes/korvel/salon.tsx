import { useLocalSearchParams } from 'expo-router';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';

const amongProducts = {
  text: 'Until then, your services and their prices are among your products.',
  label: 'Go to the products',
  route: '/korvel/products',
};
const meanwhile = {
  text: 'Until then, search the sales for the name of whoever did the service.',
  label: 'Go to the sales',
  route: '/korvel/transactions',
};

// Stand-in: commissions have no screen yet. Services and what they use up are those of the inventory.
export default function BrelisRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  const role = useKorvelRole();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  if (tab === 'commissions') return <NotAvailableYet title="Services & Commissions" meanwhile={meanwhile} />;
  // Whoever may change prices gets here as well, and sees no stock where the owner has closed it to them.
  return permissions.includes('inventory.manage') ? (
    <InventoryShellScreen role={role} initialTab="services" />
  ) : (
    <NotAvailableYet meanwhile={amongProducts} />
  );
}
