import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { DeviceMode } from '@/apps/korvel/offline/workspace/types';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPublicRoutes } from '@/apps/korvel/services/shell/declaredPages';
import { isRouteAllowedForPermissions } from './routeRights';

/** The web shop and the distribution storefront of every business. */
const PUBLIC_ROUTE_PREFIXES = ['/korvel/shop/', '/korvel/distribution/'] as const;

const DUVOZOZ_GATED_ROUTES: ReadonlySet<string> = new Set([
  '/plenbo/bills',
  '/plenbo/catalog',
  '/plenbo/customers',
  '/plenbo/documents',
  '/plenbo/operations',
  '/plenbo/pos',
  '/plenbo/quotes',
  '/plenbo/settings',
  '/plenbo/ui-approval',
]);

interface DeviceLimit {
  routes: readonly string[];
  message: string;
}

const DEVICE_ROLE_ROUTES: Readonly<Partial<Record<DeviceMode, DeviceLimit>>> = {
  order_taker: {
    routes: [
      '/korvel/pos',
      '/korvel/pwa/order-taker',
      '/korvel/pwa/order-taker/',
      '/korvel/operations',
      '/korvel/accessories',
    ],
    message:
      'This device can take orders, complete sales, print to its paired receipt printer and send kitchen slips only.',
  },
  kitchen_display: {
    routes: ['/korvel/preparation', '/korvel/pwa/kitchen-display', '/korvel/pwa/kitchen-display/'],
    message: "This device is reserved for kitchen tickets and today's kitchen export.",
  },
  customer_queue_display: {
    routes: ['/korvel/customer-queue'],
    message: 'This display is reserved for customer-facing order status.',
  },
  rider: {
    routes: ['/korvel/rider-dispatch'],
    message: 'This device is reserved for assigned rider deliveries.',
  },
};

export const OWNER_MONITOR_ROUTES: ReadonlySet<string> = new Set([
  '/korvel/pos-monitoring',
  '/korvel/payroll',
  '/korvel/timeline',
]);

export interface DeviceRoleBlock {
  title: string;
  message: string;
}

/** The route is a cleaned one. */
export function isProtectedRoute(route: string): boolean {
  return (
    (route.startsWith('/korvel/') || DUVOZOZ_GATED_ROUTES.has(route)) &&
    !PUBLIC_ROUTE_PREFIXES.some((prefix) => route.startsWith(prefix)) &&
    !declaredPublicRoutes().has(route)
  );
}

/** Why a device that is paired to one seat may not show the (cleaned) route. */
export function deviceRoleBlock(route: string, deviceMode: DeviceMode): DeviceRoleBlock | undefined {
  const limit = DEVICE_ROLE_ROUTES[deviceMode];
  if (!limit || limit.routes.includes(route)) return undefined;
  return { title: 'Role-limited device', message: limit.message };
}

/** The path is the router's own, not cleaned. */
export function isRouteAllowedForResolvedPermissions(
  path: string,
  permissions: readonly string[],
  deviceMode: DeviceMode = 'auto',
  role?: KorvelRole,
): boolean {
  if (role === 'owner_monitor' && !OWNER_MONITOR_ROUTES.has(cleanKorvelRoute(path))) return false;
  return (
    DUVOZOZ_GATED_ROUTES.has(path) ||
    (deviceMode === 'order_taker' && (path === '/korvel/operations' || path === '/korvel/accessories')) ||
    isRouteAllowedForPermissions(path, permissions)
  );
}
