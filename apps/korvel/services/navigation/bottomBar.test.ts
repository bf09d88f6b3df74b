import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { getBottomBarItems, getCurrentRoute } from './bottomBar';

const shown = (role: KorvelRole, permissions: readonly string[] = getKorvelPermissions(role)) =>
  getBottomBarItems(editionOf('retail'), role, permissions).map((item) => item.shortLabel);

test('everyone has the screens of their work within reach', () => {
  expect(shown('owner')).toEqual(['Home', 'POS', 'Add', 'Inventory', 'Cashbox']);
  expect(shown('cashier')).toEqual(['POS', 'Cashbox']);
  expect(shown('customer_service')).toEqual(['POS']);
  expect(shown('schedule_supervisor')).toEqual([]);
});

test('whoever may see the stock but not add to it has no button for it', () => {
  expect(shown('branch_sales_manager', ['inventory.manage'])).toEqual(['Inventory']);
});

test.each([
  ['retail', '/korvel/inventory', '/korvel/inventory'],
  ['hardware', '/korvel/products', '/korvel/products?openAdd=1'],
  ['salon', '/korvel/inventory', undefined],
  ['salon', '/korvel/inventory?tab=services', '/korvel/inventory?tab=services&openAdd=1'],
  ['retail', '/korvel/settings', undefined],
  ['resto', '/korvel/pos?workspace=tables&parkedTab=unbilled', '/korvel/pos'],
] as const)('in %s one item at most is current on %s', (vertical, path, route) => {
  const items = getBottomBarItems(editionOf(vertical), 'owner', getKorvelPermissions('owner'));
  expect(getCurrentRoute(items, path)).toBe(route);
});
