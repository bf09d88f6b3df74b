import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { pageName } from './pageNames';

export interface BottomBarItem {
  label: string;
  shortLabel: string;
  icon: 'home' | 'pos' | 'add' | 'boxes' | 'wallet';
  route: string;
  /** The path on which the item is the current one. */
  activeRoute: string;
}

/** Of a page's name as much as fits below its icon. */
type Short = readonly [label: string, shortLabel: string];

interface VerticalWords {
  add: Short;
  addRoute: string;
  inventory: string;
}

const verticalWords: Record<BusinessVerticalId, VerticalWords> = {
  retail: {
    add: ['Add Product', 'Add'],
    addRoute: '/korvel/inventory?openAdd=1',
    inventory: 'Inventory',
  },
  cafe: { add: ['Add Menu Item', 'Add Menu'], addRoute: '/korvel/menu', inventory: 'Inventory' },
  resto: { add: ['Add Menu Item', 'Add Menu'], addRoute: '/korvel/menu', inventory: 'Inventory' },
  hardware: {
    add: ['Add Hardware Item', 'Add Item'],
    addRoute: '/korvel/products?openAdd=1',
    inventory: 'Inventory',
  },
  fitness: { add: ['Add Member', 'Member'], addRoute: '/korvel/customers', inventory: 'Products' },
  clinic: { add: ['Add Patient', 'Patient'], addRoute: '/korvel/clinic', inventory: 'Supplies' },
  laundry: {
    add: ['New Laundry Ticket', 'Intake'],
    addRoute: '/korvel/operations',
    inventory: 'Supplies',
  },
  salon: {
    add: ['Add Salon Catalog Item', 'Add'],
    addRoute: '/korvel/inventory?tab=services&openAdd=1',
    inventory: 'Services',
  },
  duvozoz: {
    add: ['Add Product', 'Add'],
    addRoute: '/korvel/products?openAdd=1',
    inventory: 'Inventory',
  },
  lawfirm: { add: ['New Case', 'Case'], addRoute: '/tovani/cases', inventory: 'Inventory' },
};

const item = (
  [label, shortLabel]: Short,
  icon: BottomBarItem['icon'],
  route: string,
  activeRoute = cleanKorvelRoute(route),
): BottomBarItem => ({ label, shortLabel, icon, route, activeRoute });

const managers: readonly KorvelRole[] = ['owner', 'branch_sales_manager'];
const cashiers: readonly KorvelRole[] = [...managers, 'cashier'];
const sellers: readonly KorvelRole[] = [...cashiers, 'customer_service'];

export function getBottomBarItems(
  vertical: BusinessVerticalId,
  role: KorvelRole,
  permissions: readonly string[],
): BottomBarItem[] {
  const { add, addRoute, inventory } = verticalWords[vertical];
  const inventoryRoute = vertical === 'salon' ? '/korvel/salon?tab=services' : '/korvel/inventory';
  const page = (shortLabel: string, icon: BottomBarItem['icon'], route: string) =>
    item([pageName(route, vertical), shortLabel], icon, route);
  const items: ReadonlyArray<readonly [readonly KorvelRole[], BottomBarItem]> = [
    [managers, page('Home', 'home', '/korvel/dashboard')],
    [sellers, page('POS', 'pos', '/korvel/pos')],
    [managers, item(add, 'add', addRoute)],
    [managers, page(inventory, 'boxes', inventoryRoute)],
    [cashiers, page('Cashbox', 'wallet', '/korvel/cash')],
  ];
  return items
    .filter(([roles, { route }]) => roles.includes(role) && isRouteAllowedForPermissions(route, permissions))
    .map(([, shown]) => shown);
}

/** The add button shares a screen with another item in some verticals; the screen's own item goes first. */
export function getCurrentRoute(items: readonly BottomBarItem[], path: string): string | undefined {
  const current =
    items.find(({ route }) => route === path) ?? items.find(({ activeRoute }) => activeRoute === path);
  return current?.route;
}

/** A tablet that takes orders works with these three alone. */
export const ORDER_TAKING_ITEMS: readonly BottomBarItem[] = [
  item(['Order Taking', 'Order'], 'pos', '/korvel/pos'),
  item(['Orders & Tables', 'Orders'], 'boxes', '/korvel/pos?workspace=tables&parkedTab=unbilled'),
  item(['Accessories', 'Printer'], 'wallet', '/korvel/accessories'),
];
