import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';

export interface BottomBarItem {
  label: string;
  shortLabel: string;
  icon: 'home' | 'pos' | 'add' | 'boxes' | 'wallet';
  route: string;
  /** The path on which the item is the current one. */
  activeRoute: string;
}

type Words = readonly [label: string, shortLabel: string];

interface VerticalWords {
  pos: Words;
  add: Words;
  addRoute: string;
  inventory: Words;
}

const verticalWords: Record<BusinessVerticalId, VerticalWords> = {
  retail: {
    pos: ['Retail POS', 'POS'],
    add: ['Add Product', 'Add'],
    addRoute: '/korvel/inventory?openAdd=1',
    inventory: ['Inventory', 'Stock'],
  },
  cafe: {
    pos: ['Counter POS', 'Counter'],
    add: ['Add Menu Item', 'Add Menu'],
    addRoute: '/korvel/menu',
    inventory: ['Ingredients & Stock', 'Stock'],
  },
  resto: {
    pos: ['Restaurant POS', 'POS'],
    add: ['Add Menu Item', 'Add Menu'],
    addRoute: '/korvel/menu',
    inventory: ['Ingredients & Stock', 'Stock'],
  },
  hardware: {
    pos: ['Hardware POS', 'POS'],
    add: ['Add Hardware Item', 'Add Item'],
    addRoute: '/korvel/products?openAdd=1',
    inventory: ['Inventory & Units', 'Stock'],
  },
  fitness: {
    pos: ['Fitness POS', 'POS'],
    add: ['Add Member', 'Member'],
    addRoute: '/korvel/customers',
    inventory: ['Merchandise', 'Merch'],
  },
  clinic: {
    pos: ['Clinic Checkout', 'Checkout'],
    add: ['Add Patient', 'Patient'],
    addRoute: '/korvel/clinic',
    inventory: ['Consumables', 'Supplies'],
  },
  laundry: {
    pos: ['Laundry POS', 'POS'],
    add: ['New Laundry Ticket', 'Intake'],
    addRoute: '/korvel/operations',
    inventory: ['Supplies Inventory', 'Supplies'],
  },
  salon: {
    pos: ['Salon POS', 'POS'],
    add: ['Add Salon Catalog Item', 'Add'],
    addRoute: '/korvel/inventory?tab=services&openAdd=1',
    inventory: ['Services & Consumables', 'Catalog'],
  },
  duvozoz: {
    pos: ['Retail POS', 'POS'],
    add: ['Add Product', 'Add'],
    addRoute: '/korvel/products?openAdd=1',
    inventory: ['Inventory', 'Stock'],
  },
  lawfirm: {
    pos: ['Case Tracking', 'Cases'],
    add: ['New Case', 'Case'],
    addRoute: '/tovani/cases',
    inventory: ['Docket Books', 'Dockets'],
  },
};

function item(
  [label, shortLabel]: Words,
  icon: BottomBarItem['icon'],
  route: string,
  activeRoute = route,
): BottomBarItem {
  return { label, shortLabel, icon, route, activeRoute };
}

const managers: readonly KorvelRole[] = ['owner', 'branch_sales_manager'];
const cashiers: readonly KorvelRole[] = [...managers, 'cashier'];
const sellers: readonly KorvelRole[] = [...cashiers, 'customer_service'];

export function getBottomBarItems(
  vertical: BusinessVerticalId,
  role: KorvelRole,
  permissions: readonly string[],
): BottomBarItem[] {
  const { pos, add, addRoute, inventory } = verticalWords[vertical];
  const [addScreen] = addRoute.split('?', 1);
  const inventoryRoute = vertical === 'salon' ? '/korvel/inventory?tab=services' : '/korvel/inventory';
  const items: ReadonlyArray<readonly [readonly KorvelRole[], BottomBarItem]> = [
    [managers, item(['Today', 'Today'], 'home', '/korvel/dashboard')],
    [sellers, item(pos, 'pos', '/korvel/pos')],
    [managers, item(add, 'add', addRoute, addScreen)],
    [managers, item(inventory, 'boxes', inventoryRoute)],
    [cashiers, item(['Payment', 'Pay'], 'wallet', '/korvel/cash')],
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
