import { useCan } from '@/apps/korvel/components/session/useCan';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';

const meanwhile = {
  text: 'Until then, your services and their prices are among your products.',
  label: 'Go to the products',
  route: '/korvel/products',
};

export default function ClinicServicesRoute() {
  const role = useKorvelRole();
  // Whoever may change prices gets here as well, and sees no stock where the owner has closed it to them.
  return useCan('inventory.manage') ? (
    <InventoryShellScreen role={role} initialTab="services" />
  ) : (
    <NotAvailableYet meanwhile={meanwhile} />
  );
}
