import { edition } from './edition';
import { backOffice, shopMenu } from './shopMenu';

export const fitness = edition({
  id: 'fitness',
  aliases: ['gym'],
  look: {
    name: 'Vigmo',
    mark: 'FT',
    logo: require('@/assets/logos/fitness.png'),
    accent: '#7C3AED',
    soft: '#F3ECFE',
    background: ['#FCFAFF', '#EEE7FC', '#DBCBF7'],
    band: { from: '#8667D6', to: '#4B328D', pattern: 'dumbbells' },
    pagePictures: { '/korvel/operations': 'members', '/korvel/customers': 'members' },
  },
  words: {
    tagline: 'Gyms, studios, and fitness clubs',
    description: 'Memberships, renewals, check-ins, classes, trainers, merchandise, and fitness reports.',
    businessLabel: 'Gym or studio',
    branchLabel: 'Gym or studio branch',
    capabilities: ['Memberships', 'Check-ins', 'Classes', 'Trainer roster'],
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
    cards: { sales: 'Membership & Sales Mix', activity: 'Member Activity' },
    pageNames: {
      '/korvel/pos': 'Fitness POS',
      '/korvel/operations': 'Members & Entitlements',
      '/korvel/inventory': 'Products & Equipment',
      '/korvel/customers': 'Members',
      '/korvel/credit': 'Member Balances',
      '/korvel/attendance': 'Member & Staff Attendance',
      '/korvel/settings': 'Fitness Settings',
    },
    people: { one: 'Member', subtitle: 'People who train here', add: 'Add member' },
    handover: { here: 'In gym', away: 'Delivery' },
  },
  menu: {
    tiles: [
      '/korvel/pos',
      '/korvel/operations',
      '/korvel/inventory',
      '/korvel/purchase-orders',
      '/korvel/customers',
      ...backOffice,
    ],
    links: shopMenu({
      setup: 'Fitness Setup',
      work: ['/korvel/operations'],
      without: ['/korvel/purchase-orders'],
    }),
    bar: {
      add: { label: 'Add Member', shortLabel: 'Member', route: '/korvel/customers?add=1' },
      stock: { shortLabel: 'Products', route: '/korvel/inventory' },
    },
  },
  traits: {
    dailyWork: 'gym',
    customerTabs: [{ key: 'entitlements', label: 'Entitlements', route: '/korvel/operations' }],
    shelves: ['gym'],
    work: {
      units: ['day', 'week', 'month', 'quarter', 'year', 'session', 'hour', 'service'],
      icons: ['dumbbell'],
    },
  },
});
