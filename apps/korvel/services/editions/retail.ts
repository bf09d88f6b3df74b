import { edition } from './edition';
import { backOffice, shopMenu } from './shopMenu';

export const retail = edition({
  id: 'retail',
  aliases: ['store', 'sari-sari store', 'sari sari store', 'grocery', 'online store'],
  look: {
    name: 'Korvel',
    mark: 'KV',
    logo: require('@/assets/logos/retail.png'),
    accent: '#0F9F8F',
    soft: '#E6F9F5',
    background: ['#F5FFFC', '#DDF6EF', '#BDE9DE'],
    band: { from: '#14B8A6', to: '#0F766E', pattern: 'bubbles' },
  },
  words: {
    tagline: 'Retail, grocery, and sari-sari',
    description: 'POS, products, inventory, purchasing, customer credit, and retail reporting.',
    businessLabel: 'Store',
    branchLabel: 'Store branch',
    capabilities: ['Retail POS', 'Inventory', 'Purchase orders', 'Customer credit'],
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
    cards: { sales: 'Sales Breakdown', activity: 'Activity Feed' },
  },
  menu: {
    tiles: [
      '/korvel/pos',
      '/korvel/transactions',
      '/korvel/inventory',
      '/korvel/purchase-orders',
      '/korvel/customers',
      ...backOffice,
    ],
    links: shopMenu(),
    bar: {
      add: { label: 'Add Product', shortLabel: 'Add', route: '/korvel/inventory?openAdd=1' },
      stock: { shortLabel: 'Inventory', route: '/korvel/inventory' },
    },
  },
  traits: {
    shelves: ['sari_sari', 'bakery', 'restaurant', 'hardware', 'agri_vet'],
    takesAdvanceOrders: true,
  },
});
