import { edition } from './edition';
import { backOffice, shopMenu } from './shopMenu';

export const duvozoz = edition({
  id: 'duvozoz',
  aliases: ['agri-vet', 'agricultural and veterinary supply'],
  look: {
    name: 'Plenbo',
    mark: 'AG',
    logo: require('@/assets/logos/duvozoz.png'),
    accent: '#247A45',
    soft: '#EAF7EE',
    background: ['#FAFDF9', '#E4F2E7', '#CBE5D2'],
    band: { from: '#42B96B', to: '#176B3A', pattern: 'leaves' },
    hasManifest: true,
  },
  words: {
    tagline: 'Agricultural and veterinary supply',
    description:
      'Duvozoz POS, quotations, inventory, customer records, receivables, payables, statements, and field operations.',
    businessLabel: 'Duvozoz business',
    branchLabel: 'Duvozoz branch',
    capabilities: ['Duvozoz POS', 'Quotations', 'Inventory', 'AR & AP'],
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
    cards: { sales: 'Duvozoz Sales Mix', activity: 'Duvozoz Activity' },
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
      add: { label: 'Add Product', shortLabel: 'Add', route: '/korvel/products?openAdd=1' },
      stock: { shortLabel: 'Inventory', route: '/korvel/inventory' },
    },
  },
  traits: {
    customerTabs: [
      { key: 'receivables', label: 'AR & Balance', route: '/korvel/credit' },
      { key: 'transactions', label: 'Transactions', route: '/korvel/transactions' },
    ],
    shelves: ['agri_vet', 'hardware'],
    usualKilos: [1, 2, 5, 10, 25],
    colorsTables: true,
    quotesOnPaper: true,
    installedAs: 'agrivet',
  },
});
