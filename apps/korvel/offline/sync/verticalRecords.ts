/** A record of a vertical edition. Its further fields belong to the service that writes it. */
export interface VerticalRecord {
  id?: string;
  businessId?: string;
  branchId?: string;
  createdAt?: string;
  updatedAt?: string;
  [field: string]: unknown;
}

export interface UnitConversion extends VerticalRecord {
  toUnit?: string;
  dimensionalType?: 'weight' | 'volume' | 'count' | 'length' | 'time';
  effectiveFrom?: string;
  precision?: number;
}

export interface RecipeVersion extends VerticalRecord {
  active?: boolean;
  status?: string;
}

export interface InventoryCostState extends VerticalRecord {
  productId?: string;
  variantId?: string;
}

export interface CapabilityGrant extends VerticalRecord {
  role?: string;
}

export interface VerticalLists {
  unitConversions: UnitConversion[];
  recipes: RecipeVersion[];
  modifierGroups: VerticalRecord[];
  menuItems: VerticalRecord[];
  hardwareQuotations: VerticalRecord[];
  fitnessEntitlements: VerticalRecord[];
  clinicServiceOrders: VerticalRecord[];
  laundryServices: VerticalRecord[];
  laundryOrders: VerticalRecord[];
  auditEvents: VerticalRecord[];
  preparationJournals: VerticalRecord[];
  inventoryPolicies: VerticalRecord[];
  inventoryCostStates: InventoryCostState[];
  parties: VerticalRecord[];
  clinicPrivacyPolicies: VerticalRecord[];
  capabilityGrants: CapabilityGrant[];
  numberingPolicies: VerticalRecord[];
  retentionPolicies: VerticalRecord[];
}

export type VerticalListName = keyof VerticalLists;

export type VerticalEntityType =
  | 'unit_conversion'
  | 'recipe'
  | 'modifier_group'
  | 'menu_item'
  | 'hardware_quotation'
  | 'fitness_entitlement'
  | 'clinic_service_order'
  | 'laundry_service'
  | 'laundry_order'
  | 'preparation_journal'
  | 'inventory_policy'
  | 'inventory_cost_state'
  | 'party_profile'
  | 'clinic_privacy_policy'
  | 'capability_grant'
  | 'numbering_policy'
  | 'retention_policy';

/** One change of a record that waits for upload. */
export interface VerticalSyncMutation {
  id: string;
  /** The cloud row is written under this key, so that an upload repeated is an upload done once. */
  idempotencyKey: string;
  businessId: string;
  /** Absent for records of the whole business. */
  branchId?: string;
  entityType: VerticalEntityType;
  entityId: string;
  operation: 'upsert' | 'delete';
  payload: VerticalRecord;
  /** What the cloud had of the record before, as far as this device knows: it merges what others changed since. */
  base?: VerticalRecord;
  status: 'pending' | 'failed';
  attempts: number;
  lastError?: string;
  /** After a failed upload the entry rests until then. */
  nextAttemptAt?: string;
  createdAt: string;
  updatedAt: string;
}

/** What the vertical services of one business keep on this device and what stays small, with its own upload queue. */
export interface VerticalPosCache extends VerticalLists {
  version: 1;
  syncQueue: VerticalSyncMutation[];
  /** Time of the last save. It only ever moves forward, also when the device's clock is set back. */
  updatedAt: string;
}

export interface VerticalEntity {
  type: VerticalEntityType;
  list: VerticalListName;
  /** Records of the whole business survive the reset of a branch. */
  ofBranch: boolean;
  identify(record: VerticalRecord): string;
  /** The identity is composed of other fields, and travels in the uploaded copy as `id`. */
  composed: boolean;
}

const own = (record: VerticalRecord) => String(record.id ?? '');
const ofWorkplace = (record: VerticalRecord) => `${record.businessId ?? ''}:${record.branchId ?? ''}`;
const entity = (
  type: VerticalEntityType,
  list: VerticalListName,
  ofBranch: boolean,
  identify = own,
): VerticalEntity => ({ type, list, ofBranch, identify, composed: identify !== own });

/** In the order in which changes are queued. */
export const VERTICAL_ENTITIES: readonly VerticalEntity[] = [
  entity('unit_conversion', 'unitConversions', false),
  entity('recipe', 'recipes', true),
  entity('modifier_group', 'modifierGroups', false),
  entity('menu_item', 'menuItems', false),
  entity('hardware_quotation', 'hardwareQuotations', true),
  entity('fitness_entitlement', 'fitnessEntitlements', true),
  entity('clinic_service_order', 'clinicServiceOrders', true),
  entity('laundry_service', 'laundryServices', false),
  entity('laundry_order', 'laundryOrders', true),
  entity('preparation_journal', 'preparationJournals', true),
  entity('inventory_policy', 'inventoryPolicies', true, ofWorkplace),
  entity(
    'inventory_cost_state',
    'inventoryCostStates',
    true,
    (record) => `${record.productId ?? ''}:${record.variantId || 'base'}`,
  ),
  entity('party_profile', 'parties', false),
  entity('clinic_privacy_policy', 'clinicPrivacyPolicies', true, ofWorkplace),
  entity('capability_grant', 'capabilityGrants', false, (record) => String(record.role ?? '')),
  entity('numbering_policy', 'numberingPolicies', true, ofWorkplace),
  entity('retention_policy', 'retentionPolicies', false, (record) => String(record.businessId ?? '')),
];

export const verticalEntity = (type: string): VerticalEntity | undefined =>
  VERTICAL_ENTITIES.find((entry) => entry.type === type);
