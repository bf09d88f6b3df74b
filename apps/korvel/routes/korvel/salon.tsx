import { Redirect, useLocalSearchParams } from 'expo-router';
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

/** What a salon does and uses up stands in the inventory, what that earns its people in the payroll. */
export default function BrelisRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  const role = useKorvelRole();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  if (tab !== 'services' && tab !== 'consumables') return <Redirect href="/korvel/payroll?tab=commissions" />;
  // Whoever may change prices gets here as well, and sees no stock where the owner has closed it to them.
  return permissions.includes('inventory.manage') ? (
    <InventoryShellScreen role={role} initialTab={tab} />
  ) : (
    <NotAvailableYet meanwhile={amongProducts} />
  );
}
