import type { ImageSourcePropType } from 'react-native';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

/** One of the lines of business that the app serves, each an edition with a name and a look of its own. */
export interface BusinessVertical {
  id: BusinessVerticalId;
  name: string;
  /** Two letters that stand for the edition where there is no room for its logo. */
  mark: string;
  logo: ImageSourcePropType;
  accent: string;
  /** A light tint of the accent, for backgrounds. */
  soft: string;
  tagline: string;
  description: string;
  businessLabel: string;
  branchLabel: string;
  capabilities: readonly [string, string, string, string];
  status: 'available' | 'foundation';
}

const retail: BusinessVertical = {
  id: 'retail',
  name: 'Korvel',
  mark: 'KV',
  logo: require('@/assets/logos/retail.png'),
  accent: '#0F9F8F',
  soft: '#E6F9F5',
  tagline: 'Retail, grocery, and sari-sari',
  description: 'POS, products, inventory, purchasing, customer credit, and retail reporting.',
  businessLabel: 'Store',
  branchLabel: 'Store branch',
  capabilities: ['Retail POS', 'Inventory', 'Purchase orders', 'Customer credit'],
  status: 'available',
};

export const BUSINESS_VERTICALS: readonly BusinessVertical[] = [
  retail,
  {
    id: 'cafe',
    name: 'Pondro',
    mark: 'CA',
    logo: require('@/assets/logos/cafe.png'),
    accent: '#0EA5A4',
    soft: '#E6FAF9',
    tagline: 'Cafes and coffee shops',
    description: 'Counter orders, menu modifiers, preparation queue, ingredients, and cafe reports.',
    businessLabel: 'Cafe',
    branchLabel: 'Cafe branch',
    capabilities: ['Counter POS', 'Menu & modifiers', 'Barista queue', 'Ingredients'],
    status: 'available',
  },
  {
    id: 'resto',
    name: 'Quimba',
    mark: 'RE',
    logo: require('@/assets/logos/resto.png'),
    accent: '#F97316',
    soft: '#FFF1E7',
    tagline: 'Restaurants and food service',
    description: 'Tables, guest tabs, kitchen tickets, courses, service charges, and restaurant reports.',
    businessLabel: 'Restaurant',
    branchLabel: 'Restaurant branch',
    capabilities: ['Table service', 'Kitchen tickets', 'Split billing', 'Reservations'],
    status: 'available',
  },
  {
    id: 'hardware',
    name: 'Dastro',
    mark: 'HW',
    logo: require('@/assets/logos/hardware.png'),
    accent: '#475569',
    soft: '#EEF2F6',
    tagline: 'Hardware and building supplies',
    description: 'Units and pack sizes, customer accounts, deliveries, warranties, and stock.',
    businessLabel: 'Hardware business',
    branchLabel: 'Hardware branch',
    capabilities: ['Inventory', 'Quotations', 'Project accounts', 'Deliveries'],
    status: 'available',
  },
  {
    id: 'fitness',
    name: 'Vigmo',
    mark: 'FT',
    logo: require('@/assets/logos/fitness.png'),
    accent: '#7C3AED',
    soft: '#F3ECFE',
    tagline: 'Gyms, studios, and fitness clubs',
    description: 'Memberships, renewals, check-ins, classes, trainers, merchandise, and fitness reports.',
    businessLabel: 'Gym or studio',
    branchLabel: 'Gym or studio branch',
    capabilities: ['Memberships', 'Check-ins', 'Classes', 'Trainer roster'],
    status: 'available',
  },
  {
    id: 'clinic',
    name: 'Solvani',
    mark: 'CL',
    logo: require('@/assets/logos/clinic.png'),
    accent: '#0891B2',
    soft: '#E7F8FC',
    tagline: 'Clinic administration and billing',
    description: 'Patients, appointments, queue, services, invoices, payments, and receipts.',
    businessLabel: 'Clinic',
    branchLabel: 'Clinic location',
    capabilities: ['Appointments', 'Patient directory', 'Queue', 'Billing'],
    status: 'available',
  },
  {
    id: 'laundry',
    name: 'Nubra',
    mark: 'LA',
    logo: require('@/assets/logos/laundry.png'),
    accent: '#1677D2',
    soft: '#E8F4FF',
    tagline: 'Laundry shops and garment care',
    description:
      'Laundry intake, service pricing, processing stages, pickup and delivery, consumables, loyalty, and checkout.',
    businessLabel: 'Laundry business',
    branchLabel: 'Laundry branch',
    capabilities: ['Laundry intake', 'Processing board', 'Service pricing', 'Customer loyalty'],
    status: 'available',
  },
  {
    id: 'salon',
    name: 'Brelis',
    mark: 'SA',
    logo: require('@/assets/logos/salon.png'),
    accent: '#D63384',
    soft: '#FFF0F6',
    tagline: 'Salons, spas, and beauty studios',
    description:
      'Korvel POS, inventory, purchasing, clients, payroll, and reports with salon services, technicians, consumables, and commissions.',
    businessLabel: 'Salon',
    branchLabel: 'Salon branch',
    capabilities: ['Salon POS', 'Service recipes', 'Technician commissions', 'Client history'],
    status: 'available',
  },
  {
    id: 'duvozoz',
    name: 'Plenbo',
    mark: 'AG',
    logo: require('@/assets/logos/duvozoz.png'),
    accent: '#247A45',
    soft: '#EAF7EE',
    tagline: 'Agricultural and veterinary supply',
    description:
      'Duvozoz POS, quotations, inventory, customer records, receivables, payables, statements, and field operations.',
    businessLabel: 'Duvozoz business',
    branchLabel: 'Duvozoz branch',
    capabilities: ['Duvozoz POS', 'Quotations', 'Inventory', 'AR & AP'],
    status: 'available',
  },
  {
    id: 'lawfirm',
    name: 'Tovani',
    mark: 'LF',
    logo: require('@/assets/logos/lawfirm.png'),
    accent: '#D4A017',
    soft: '#FFF6D9',
    tagline: 'Law offices and legal practice teams',
    description: 'Case tracking, CRM, notarial register, docket books, document signing, and legal reports.',
    businessLabel: 'Law firm',
    branchLabel: 'Office',
    capabilities: ['Case tracking', 'Notarial register', 'Docket books', 'Documents & signer'],
    status: 'available',
  },
];

const verticalById = new Map<string, BusinessVertical>(
  BUSINESS_VERTICALS.map((vertical) => [vertical.id, vertical]),
);

const verticalByAlias: ReadonlyMap<string, BusinessVerticalId> = new Map([
  ['retail', 'retail'],
  ['store', 'retail'],
  ['sari-sari store', 'retail'],
  ['sari sari store', 'retail'],
  ['grocery', 'retail'],
  ['online store', 'retail'],
  ['cafe', 'cafe'],
  ['café', 'cafe'],
  ['coffee shop', 'cafe'],
  ['restaurant', 'resto'],
  ['resto', 'resto'],
  ['hardware', 'hardware'],
  ['fitness', 'fitness'],
  ['gym', 'fitness'],
  ['clinic', 'clinic'],
  ['laundry', 'laundry'],
  ['laundromat', 'laundry'],
  ['laundry shop', 'laundry'],
  ['dry cleaner', 'laundry'],
  ['salon', 'salon'],
  ['spa', 'salon'],
  ['beauty salon', 'salon'],
  ['hair salon', 'salon'],
  ['nail salon', 'salon'],
  ['duvozoz', 'duvozoz'],
  ['agri-vet', 'duvozoz'],
  ['agricultural and veterinary supply', 'duvozoz'],
  ['lawfirm', 'lawfirm'],
  ['law firm', 'lawfirm'],
  ['legal', 'lawfirm'],
  ['legal office', 'lawfirm'],
  ['law office', 'lawfirm'],
]);

/** Folds any business type that a form, a stored record or a cloud row may hold onto one of the ten ids. */
export function normalizeBusinessVertical(value: string | null | undefined): BusinessVerticalId {
  return verticalByAlias.get((value ?? '').trim().toLowerCase().normalize('NFC')) ?? 'retail';
}

export function getBusinessVertical(value: string | null | undefined): BusinessVertical {
  return verticalById.get(normalizeBusinessVertical(value)) ?? retail;
}

/** For values that must be an id already: an alias or another letter case does not count. */
export function isBusinessVertical(value: unknown): value is BusinessVerticalId {
  return typeof value === 'string' && verticalById.has(value);
}

/**
 * The vertical that an edition was built or installed for. The law firm has no edition of this app; the web
 * address of the agri-vet edition calls its vertical "agrivet".
 */
export function editionVertical(value: unknown): BusinessVerticalId | undefined {
  if (value === 'agrivet') return 'duvozoz';
  return isBusinessVertical(value) && value !== 'lawfirm' ? value : undefined;
}

const advanceOrderVerticals: ReadonlySet<string> = new Set<BusinessVerticalId>([
  'retail',
  'cafe',
  'resto',
  'hardware',
]);

export function supportsAdvanceOrders(id: string): boolean {
  return advanceOrderVerticals.has(id);
}
