import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { openBills } from '@/apps/korvel/services/editions/shopMenu';
import { linkInForce } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { pageName } from './pageNames';
import { isRouteAllowedForPermissions } from './routeRights';

export interface BottomBarItem {
  label: string;
  /** As much of a page's name as fits below its icon. */
  shortLabel: string;
  icon: 'home' | 'pos' | 'add' | 'boxes' | 'wallet';
  route: string;
  /**
   * The place where the item is the current one: its page, or the tab that it names, without what it opens
   * there.
   */
  activeRoute: string;
}

const item = (given: Omit<BottomBarItem, 'activeRoute'>): BottomBarItem => ({
  ...given,
  activeRoute: given.route.replace(/[?&](openAdd|add)=1$/, ''),
});

const managers: readonly KorvelRole[] = ['owner', 'branch_sales_manager'];
const cashiers: readonly KorvelRole[] = [...managers, 'cashier'];
const sellers: readonly KorvelRole[] = [...cashiers, 'customer_service'];

export function getBottomBarItems(
  edition: Edition,
  role: KorvelRole,
  permissions: readonly string[],
): BottomBarItem[] {
  const { add, stock } = edition.menu.bar;
  const page = (shortLabel: string, icon: BottomBarItem['icon'], route: string) =>
    item({ label: pageName(route, edition), shortLabel, icon, route });
  const items: ReadonlyArray<readonly [readonly KorvelRole[], BottomBarItem]> = [
    [managers, page('Home', 'home', '/korvel/dashboard')],
    [sellers, page('POS', 'pos', '/korvel/pos')],
    [managers, item({ ...add, icon: 'add' })],
    [managers, page(stock.shortLabel, 'boxes', stock.route)],
    [cashiers, page('Cashbox', 'wallet', '/korvel/cash')],
  ];
  return items
    .filter(([roles, { route }]) => roles.includes(role) && isRouteAllowedForPermissions(route, permissions))
    .map(([, shown]) => shown);
}

/** The add button shares a screen with another item in some verticals; the screen's own item goes first. */
export function getCurrentRoute(items: readonly BottomBarItem[], here: string): string | undefined {
  const links = items.map(({ route }) => route);
  return (
    linkInForce(links, here) ??
    items.find(({ activeRoute }) => linkInForce([activeRoute], here) !== undefined)?.route
  );
}

/** A tablet that takes orders works with these three alone. */
export const ORDER_TAKING_ITEMS: readonly BottomBarItem[] = [
  item({ label: 'Order Taking', shortLabel: 'Order', icon: 'pos', route: '/korvel/pos' }),
  item({ label: 'Orders & Tables', shortLabel: 'Orders', icon: 'boxes', route: openBills }),
  item({ label: 'Accessories', shortLabel: 'Printer', icon: 'wallet', route: '/korvel/accessories' }),
];
