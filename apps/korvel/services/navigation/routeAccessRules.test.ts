import { deviceRoleBlock, isProtectedRoute, isRouteAllowedForResolvedPermissions } from './routeAccessRules';

test.each([
  ['/korvel/dashboard', true],
  ['/korvel/login', false],
  ['/korvel/shop', true],
  ['/korvel/shop/aling-nena', false],
  ['/korvel/distribution/agrivet', false],
  ['/plenbo/pos', true],
  ['/plenbo/view-bill', false],
  ['/plenbo', false],
  ['/privacy', false],
])('%s is guarded: %s', (route, guarded) => {
  expect(isProtectedRoute(route)).toBe(guarded);
});

test.each([
  ['kitchen_display', '/korvel/pos', true],
  ['kitchen_display', '/korvel/pwa/kitchen-display/', false],
  ['order_taker', '/korvel/operations', false],
  ['order_taker', '/korvel/inventory', true],
  ['rider', '/korvel/customer-queue', true],
  ['companion', '/korvel/settings', false],
  ['auto', '/korvel/settings', false],
] as const)('a device in the mode %s is kept from %s: %s', (mode, route, blocked) => {
  expect(Boolean(deviceRoleBlock(route, mode))).toBe(blocked);
});

test.each([
  [
    'an owner who watches stays with the watching',
    '/korvel/dashboard',
    ['dashboard.view'],
    'auto',
    'owner_monitor',
    false,
  ],
  ['and needs the right even there', '/korvel/payroll', [], 'auto', 'owner_monitor', false],
  ['an order taker reaches its printer', '/korvel/accessories', [], 'order_taker', 'cashier', true],
  ['the agri-vet screens ask for no right', '/plenbo/quotes', [], 'auto', 'cashier', true],
] as const)('%s', (_what, path, permissions, mode, role, allowed) => {
  expect(isRouteAllowedForResolvedPermissions(path, permissions, mode, role)).toBe(allowed);
});
