import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

/** How the screens that all verticals share speak to one of them. */
export interface VerticalTerminology {
  posSubtitle: string;
  inventorySubtitle: string;
  itemSingular: string;
  itemPlural: string;
  customerSingular: string;
  customerPlural: string;
  loadingDashboard: readonly [string, string];
  loadingPos: readonly [string, string];
  loadingInventory: readonly [string, string];
  learningFocus: readonly string[];
}

export const VERTICAL_TERMINOLOGY: Readonly<Record<BusinessVerticalId, VerticalTerminology>> = {
  retail: {
    posSubtitle: 'Offline-first retail checkout.',
    inventorySubtitle: 'Products, stock, purchasing, and movement history.',
    itemSingular: 'product',
    itemPlural: 'products',
    customerSingular: 'customer',
    customerPlural: 'customers',
    loadingDashboard: ['Opening the store…', 'Preparing today’s sales…'],
    loadingPos: ['Warming up the checkout…', 'Loading the product catalog…'],
    loadingInventory: ['Counting the shelves…', 'Loading stock levels…'],
    learningFocus: ['POS', 'products', 'stock', 'purchase orders', 'Utang'],
  },
  cafe: {
    posSubtitle: 'Counter orders, parked orders, and quick bill-out.',
    inventorySubtitle: 'Ingredients, merchandise, recipes, and stock movements.',
    itemSingular: 'menu item',
    itemPlural: 'menu items',
    customerSingular: 'customer',
    customerPlural: 'customers',
    loadingDashboard: ['Opening the cafe…', 'Preparing the counter…'],
    loadingPos: ['Warming up the counter POS…', 'Loading today’s menu…'],
    loadingInventory: ['Checking ingredients…', 'Preparing recipe stock…'],
    learningFocus: ['counter POS', 'menu', 'recipes', 'barista queue', 'ingredients'],
  },
  resto: {
    posSubtitle: 'Tables, open bills, immediate bill-out, and settlement.',
    inventorySubtitle: 'Ingredients, recipes, kitchen stock, and movements.',
    itemSingular: 'menu item',
    itemPlural: 'menu items',
    customerSingular: 'guest',
    customerPlural: 'guests',
    loadingDashboard: ['Opening the restaurant…', 'Preparing the dining room…'],
    loadingPos: ['Loading tables and open bills…', 'Preparing the restaurant POS…'],
    loadingInventory: ['Checking kitchen ingredients…', 'Loading recipe stock…'],
    learningFocus: ['tables', 'open bills', 'menu', 'kitchen queue', 'ingredients'],
  },
  hardware: {
    posSubtitle: 'Retail sales, fractional units, deposits, and customer accounts.',
    inventorySubtitle: 'Products, selling units, pack conversions, serials, and warranties.',
    itemSingular: 'hardware item',
    itemPlural: 'hardware items',
    customerSingular: 'customer',
    customerPlural: 'customers',
    loadingDashboard: ['Opening the hardware shop…', 'Checking today’s deliveries…'],
    loadingPos: ['Loading units and pack sizes…', 'Preparing the hardware POS…'],
    loadingInventory: ['Counting hardware stock…', 'Checking unit conversions…'],
    learningFocus: ['hardware POS', 'units', 'advance orders', 'purchase orders', 'warranties'],
  },
  fitness: {
    posSubtitle: 'Memberships, services, class packs, and merchandise checkout.',
    inventorySubtitle: 'Stock-tracked merchandise and optional service consumables.',
    itemSingular: 'offering',
    itemPlural: 'offerings',
    customerSingular: 'member',
    customerPlural: 'members',
    loadingDashboard: ['Opening the fitness club…', 'Preparing member check-ins…'],
    loadingPos: ['Loading plans and merchandise…', 'Preparing the fitness POS…'],
    loadingInventory: ['Checking merchandise stock…', 'Loading consumables…'],
    learningFocus: ['members', 'memberships', 'check-ins', 'bookings', 'merchandise'],
  },
  clinic: {
    posSubtitle: 'Patient services, packages, consumables, deposits, and payments.',
    inventorySubtitle: 'Clinic consumables, optional service usage, and stock movements.',
    itemSingular: 'service or consumable',
    itemPlural: 'services and consumables',
    customerSingular: 'patient',
    customerPlural: 'patients',
    loadingDashboard: ['Opening the clinic workspace…', 'Preparing today’s appointments…'],
    loadingPos: ['Preparing clinic checkout…', 'Loading services and patients…'],
    loadingInventory: ['Checking clinic consumables…', 'Loading service stock…'],
    learningFocus: ['patients', 'appointments', 'services', 'providers', 'clinic billing'],
  },
  laundry: {
    posSubtitle: 'Laundry services, deposits, balances, add-ons, and retail supplies.',
    inventorySubtitle: 'Detergent, softener, packaging, retail supplies, and stock movements.',
    itemSingular: 'service or supply',
    itemPlural: 'services and supplies',
    customerSingular: 'laundry customer',
    customerPlural: 'laundry customers',
    loadingDashboard: ['Opening the laundry shop…', 'Preparing today’s loads…'],
    loadingPos: ['Preparing Laundry POS…', 'Loading services and add-ons…'],
    loadingInventory: ['Checking laundry supplies…', 'Loading consumable stock…'],
    learningFocus: [
      'intake tickets',
      'processing board',
      'service pricing',
      'pickup and delivery',
      'loyalty passes',
    ],
  },
  salon: {
    posSubtitle: 'Services, retail products, clients, and technicians in one checkout.',
    inventorySubtitle: 'Services, retail consumables, service recipes, purchasing, and movement history.',
    itemSingular: 'service or product',
    itemPlural: 'services and products',
    customerSingular: 'client',
    customerPlural: 'clients',
    loadingDashboard: ['Opening the salon…', 'Preparing today’s services…'],
    loadingPos: ['Preparing the salon POS…', 'Loading services and products…'],
    loadingInventory: ['Checking salon stock…', 'Loading products and consumables…'],
    learningFocus: ['salon POS', 'services', 'technicians', 'commissions', 'consumables'],
  },
  duvozoz: {
    posSubtitle: 'Sell products and services, or prepare a quotation.',
    inventorySubtitle: 'Products, stock, services, pricing, and movement history.',
    itemSingular: 'item',
    itemPlural: 'items',
    customerSingular: 'customer',
    customerPlural: 'customers',
    loadingDashboard: ['Opening Korvel…', 'Preparing branch records…'],
    loadingPos: ['Preparing Retail POS…', 'Loading catalog and pricing…'],
    loadingInventory: ['Checking inventory…', 'Loading catalog records…'],
    learningFocus: ['quotations', 'inventory', 'receivables', 'payables', 'statements'],
  },
  lawfirm: {
    posSubtitle: 'Shared legal matters, parties, internal notes, and deadlines.',
    inventorySubtitle: 'Attorney books, live availability, gaps, and reservations.',
    itemSingular: 'legal record',
    itemPlural: 'legal records',
    customerSingular: 'client',
    customerPlural: 'clients',
    loadingDashboard: ['Opening the law firm workspace…', 'Preparing firm records…'],
    loadingPos: ['Opening case tracking…', 'Loading shared case records…'],
    loadingInventory: ['Checking docket availability…', 'Loading docket books…'],
    learningFocus: ['cases', 'notarial register', 'docket books', 'documents', 'reports'],
  },
};
