import { colors, moduleColors } from '@/ui/tokens';
import { getModuleAccentForRoute } from './moduleAccent';

test.each([
  ['/korvel/dashboard', 'brand', colors.brand],
  ['/korvel/salon', 'payroll', moduleColors.payroll.primary],
  ['/korvel/inventory-transfer', 'inventory', moduleColors.inventory.primary],
  ['/korvel/receipts', 'transactions', moduleColors.transactions.primary],
])('%s has the accent %s', (route, key, primary) => {
  expect(getModuleAccentForRoute(route)).toMatchObject({ key, primary });
});

test.each(['/korvel/inventory/', '/korvel/inventory/42', '/korvel', '/Korvel/pos', '/korvel/pos?mode=x'])(
  '%s has no accent',
  (route) => {
    expect(getModuleAccentForRoute(route)).toBeNull();
  },
);
