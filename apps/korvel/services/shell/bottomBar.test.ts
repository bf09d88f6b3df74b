import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { getKorvelPermissions } from '@/apps/korvel/services/session/permissionTable';
import { getBottomBarItems } from './bottomBar';

const shown = (role: KorvelRole, permissions: readonly string[] = getKorvelPermissions(role)) =>
  getBottomBarItems('retail', role, permissions).map((item) => item.shortLabel);

test('everyone has the screens of their work within reach', () => {
  expect(shown('owner')).toEqual(['Today', 'POS', 'Add', 'Stock', 'Pay']);
  expect(shown('cashier')).toEqual(['POS', 'Pay']);
  expect(shown('customer_service')).toEqual(['POS']);
  expect(shown('schedule_supervisor')).toEqual([]);
});

test('whoever may see the stock but not add to it has no button for it', () => {
  expect(shown('branch_sales_manager', ['inventory.manage'])).toEqual(['Stock']);
});

test('in a salon the add button is current on the inventory, and the catalogue never is', () => {
  const items = getBottomBarItems('salon', 'owner', getKorvelPermissions('owner'));
  expect(items.filter((item) => item.activeRoute === '/korvel/inventory').map((item) => item.label)).toEqual([
    'Add Salon Catalog Item',
  ]);
});
