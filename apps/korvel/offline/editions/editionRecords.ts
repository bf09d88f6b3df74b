import {
  type BusinessRecord,
  declareRecords,
  type KindOptions,
  wholeRecord,
} from '@/apps/korvel/offline/store/recordKinds';

/** What the services of the editions keep. The further fields of a record belong to the service that writes it. */
export interface EditionRecord extends BusinessRecord {
  createdAt?: string;
  status?: string;
  [field: string]: unknown;
}

interface Place {
  dataset: string;
  domains?: readonly string[];
}

/** What makes a product a dish: where it is made, and what guests may choose of it. */
export interface MenuItemConfiguration extends EditionRecord {
  productId: string;
  preparationStation?: string;
  preparationMode?: 'made_to_order' | 'batch_prepared';
  modifierGroupIds?: string[];
  active?: boolean;
}

export interface ModifierOption {
  id: string;
  name: string;
  priceDelta: number;
  active?: boolean;
  recipeDeltas?: ReadonlyArray<Record<string, unknown>>;
}

/** "Size", "Add-ons": what belongs to one question. */
export interface ModifierGroup extends EditionRecord {
  name: string;
  selection: 'single' | 'multiple';
  required?: boolean;
  maxSelections?: number;
  active?: boolean;
  sortOrder?: number;
  options: ModifierOption[];
}

/** A few dozen records that the whole business shares. */
const sharedRecords = <R extends EditionRecord = EditionRecord>(
  name: string,
  { dataset, domains = [] }: Place,
  foundBy: Pick<KindOptions<R>, 'columns' | 'indexes'> = {},
) =>
  declareRecords<R>({
    ...foundBy,
    name,
    domains: ['operations', 'reports', ...domains],
    cloud: wholeRecord({ table: `korvel_${name}`, dataset }),
  });

/** What a branch makes more of every day. */
const branchRecords = (name: string, { dataset, domains = [] }: Place) =>
  declareRecords<EditionRecord & { branchId: string }>({
    name,
    domains: ['operations', 'reports', ...domains],
    columns: { status: ({ status }) => status, created_at: ({ createdAt }) => createdAt },
    indexes: ['branch_id, created_at', 'branch_id, status, created_at'],
    cloud: wholeRecord({ table: `korvel_${name}`, dataset }),
  });

const menu = { dataset: 'food_service', domains: ['products'] };
export const menuItems = sharedRecords<MenuItemConfiguration>('menu_items', menu, {
  columns: { product: ({ productId }) => productId },
  indexes: ['product'],
});
export const modifierGroups = sharedRecords<ModifierGroup>('modifier_groups', menu);
export const unitConversions = sharedRecords('unit_conversions', menu);
export const recipes = sharedRecords('recipes', { ...menu, domains: ['products', 'inventory'] });
export const preparationJournals = branchRecords('preparation_journals', {
  dataset: 'food_service',
  domains: ['inventory'],
});

export const hardwareQuotations = branchRecords('hardware_quotations', { dataset: 'quotations' });
export const fitnessEntitlements = branchRecords('fitness_entitlements', { dataset: 'fitness' });
export const clinicServiceOrders = branchRecords('clinic_service_orders', { dataset: 'clinic' });
export const clinicPrivacyPolicies = branchRecords('clinic_privacy_policies', { dataset: 'clinic' });
export const laundryServices = sharedRecords('laundry_services', { dataset: 'laundry' });
export const laundryOrders = branchRecords('laundry_orders', { dataset: 'laundry' });

export const partyProfiles = sharedRecords('party_profiles', { dataset: 'customers' });
export const capabilityGrants = sharedRecords('capability_grants', { dataset: 'workspace' });
export const numberingPolicies = branchRecords('numbering_policies', { dataset: 'workspace' });
export const retentionPolicies = sharedRecords('retention_policies', { dataset: 'workspace' });
