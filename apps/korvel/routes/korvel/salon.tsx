import { Redirect, useLocalSearchParams } from 'expo-router';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';

/** What a salon does and uses up stands in the inventory, what that earns its people in the payroll. */
export default function BrelisRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  if (tab !== 'services' && tab !== 'consumables') return <Redirect href="/korvel/payroll?tab=commissions" />;
  // Somebody who may change prices gets here as well: the services stand among the products, too, without the
  // stock.
  return permissions.includes('inventory.manage') ? (
    <InventoryShellScreen initialTab={tab} />
  ) : (
    <Redirect href="/korvel/products" />
  );
}
