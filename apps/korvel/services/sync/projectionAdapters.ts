import {
  businessModuleStateStore,
  type StateRowChange,
} from '@/apps/korvel/offline/sync/businessModuleStateStore';
import { verticalPosService } from '@/apps/korvel/services/pos/verticalPosService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { refreshBusinessProfileFromCloud } from '@/apps/korvel/services/workspace/businessProfile';
import type {
  JsonRecord,
  ModuleSyncAdapter,
  ModuleSyncBatch,
  ModuleSyncChange,
  ModuleSyncScope,
} from './moduleSyncRecords';
import { requestOperationalSync } from './operationalSyncSignal';
import { forgetResetChecks } from './resetEpoch';
import { registerModuleSyncAdapter } from './syncRegistry';
import { VERTICAL_MUTATIONS_TABLE } from './verticalOutbox';

/** Datasets whose records travel as vertical operations. One adapter each, for every module that has the dataset. */
const VERTICAL_DATASETS = [
  'operations',
  'food_service',
  'hardware',
  'quotations',
  'fitness',
  'clinic',
  'laundry',
] as const;

/** One for all: whatever dataset asks for it, the records of the others come along. */
const reloadVerticalRecords = ({ businessId, branchId }: ModuleSyncScope) =>
  verticalPosService.pullVerticalProjectionChanges(businessId, branchId);

export const verticalAdapter = (dataset: string): ModuleSyncAdapter => ({
  dataset,
  handledTables: [VERTICAL_MUTATIONS_TABLE],
  flush: ({ businessId }) => verticalPosService.syncPending(businessId),
  bootstrap: reloadVerticalRecords,
  // The general snapshot would hold every change that was ever made to a record.
  bootstrapsFirst: true,
  // Years of orders are not read again for one change; only a page that names none asks for everything.
  applyChanges: ({ businessId, branchId, changes }) =>
    verticalPosService.pullVerticalProjectionChanges(
      businessId,
      branchId,
      changes.length > 0 ? changes : undefined,
    ),
});

interface LoyaltySources {
  refreshPrograms(businessId: string, branchId: string, changes?: ModuleSyncChange[]): Promise<unknown>;
  refreshPortal(businessId: string, branchId: string): Promise<unknown>;
  refreshRewards(businessId: string, changes?: ModuleSyncChange[]): Promise<unknown>;
  refreshClaims(businessId: string, changes?: ModuleSyncChange[]): Promise<unknown>;
  pullMembershipChanges(businessId: string, branchId: string, changes?: ModuleSyncChange[]): Promise<unknown>;
}

/** Card programs, registration portals, rewards, claims and memberships, each refreshed only when it changed. */
export function loyaltyAdapter(sources: LoyaltySources): ModuleSyncAdapter {
  type Refresh = (businessId: string, branchId: string, changes?: ModuleSyncChange[]) => Promise<unknown>;
  const refreshes: Record<string, Refresh> = {
    korvel_customer_reward_programs: sources.refreshPrograms,
    korvel_customer_registration_portals: sources.refreshPortal,
    korvel_loyalty_rewards: (businessId, _branchId, changes) => sources.refreshRewards(businessId, changes),
    korvel_loyalty_reward_claims: (businessId, _branchId, changes) =>
      sources.refreshClaims(businessId, changes),
    korvel_memberships: sources.pullMembershipChanges,
  };
  return {
    dataset: 'loyalty',
    handledTables: Object.keys(refreshes),
    bootstrap: ({ businessId, branchId }) =>
      Promise.all(Object.values(refreshes).map((refresh) => refresh(businessId, branchId))),
    applyChanges({ businessId, branchId, changes }) {
      const touched = new Set(changes.map((change) => change.table));
      return Promise.all([...touched].map((table) => refreshes[table]?.(businessId, branchId, changes)));
    },
  };
}

const text = (value: unknown): string => (value == null ? '' : String(value));

function requireRecords(changes: readonly ModuleSyncChange[], refusal: string) {
  const missing = changes.find((change) => change.operation !== 'DELETE' && !change.record);
  if (missing) throw new Error(`${refusal}:${missing.table}:${missing.entityId}`);
}

const toStateRow = (change: ModuleSyncChange, index?: StateRowChange['index']): StateRowChange => ({
  table: change.table,
  entityId: change.localId ?? change.entityId,
  record: change.record,
  deleted: change.operation === 'DELETE',
  updatedAt: change.changedAt,
  index,
});

const searchText = (record: JsonRecord, fields: readonly string[]) =>
  fields.map((field) => text(record[field])).join(' ');

interface PurchaseOrders {
  applyProjectedChanges(
    changes: ModuleSyncChange[],
    scope: { businessId: string; branchId: string },
  ): Promise<unknown>;
  /** Reads the whole scope again. */
  reload(scope: { businessId: string; branchId: string }): Promise<unknown>;
}

const PURCHASE_TABLES = ['korvel_purchase_order_items', 'korvel_purchase_orders', 'korvel_suppliers'];

function purchasingIndex(change: ModuleSyncChange): StateRowChange['index'] {
  const record = change.record ?? {};
  return {
    sortAt: text(record.paid_at ?? record.generated_at ?? record.created_at ?? change.changedAt),
    groupId: text(record.supplier_id ?? record.product_id),
    kind: change.table,
    status: text(record.status),
    searchText: searchText(record, ['name', 'reference_number', 'supplier_name']),
  };
}

/** Suppliers and purchase orders go to their service, the dataset's other tables to the paged state store. */
export const purchasingAdapter = (
  purchaseOrders: PurchaseOrders,
  otherTables: readonly string[] = [],
): ModuleSyncAdapter => ({
  dataset: 'purchasing',
  handledTables: [...PURCHASE_TABLES, ...otherTables],
  bootstrap: (scope) => purchaseOrders.reload(scope),
  async applyChanges({ module, businessId, branchId, changes }: ModuleSyncBatch) {
    requireRecords(changes, 'purchasing_projection_missing');
    const isPurchase = (change: ModuleSyncChange) => PURCHASE_TABLES.includes(change.table);
    const purchases = changes.filter(isPurchase);
    if (module !== 'duvozoz' && purchases.length > 0) {
      await purchaseOrders.applyProjectedChanges(purchases, { businessId, branchId });
    }
    await businessModuleStateStore.apply(
      { module, businessId, branchId, dataset: 'purchasing' },
      changes
        .filter((change) => !isPurchase(change))
        .map((change) => toStateRow(change, purchasingIndex(change))),
    );
  },
});

const GENERATED_DOCUMENTS = 'plenbo_generated_documents';

function documentIndex(change: ModuleSyncChange): StateRowChange['index'] {
  if (change.table !== GENERATED_DOCUMENTS) return undefined;
  const record = change.record ?? {};
  return {
    sortAt: text(record.document_date ?? record.generated_at ?? change.changedAt),
    groupId: text(record.customer_id),
    kind: text(record.document_type),
    status: text(record.display_status ?? 'generated'),
    searchText: searchText(record, ['document_number', 'customer_name', 'filename']),
  };
}

/** The agri-vet edition's documents, paged from the state store. */
export const documentsAdapter = (
  reload: ModuleSyncAdapter['bootstrap'],
  otherTables: readonly string[] = [],
): ModuleSyncAdapter => ({
  dataset: 'documents',
  handledTables: [GENERATED_DOCUMENTS, ...otherTables],
  domains: ['operations', 'reports'],
  bootstrap: reload,
  async applyChanges({ businessId, branchId, changes }) {
    requireRecords(changes, 'document_projection_missing');
    await businessModuleStateStore.apply(
      { module: 'duvozoz', businessId, branchId, dataset: 'documents' },
      changes.map((change) => toStateRow(change, documentIndex(change))),
    );
  },
});

async function refreshWorkspace({ businessId }: ModuleSyncScope) {
  await refreshBusinessProfileFromCloud(businessId);
  await branchService.listBranches(businessId);
  // A branch's row also changes when the branch is reset, which the push looks after.
  forgetResetChecks();
  requestOperationalSync('workspace');
}

/** The business's settings and its branches. They are merged field by field, so their services read them whole. */
const workspaceAdapter: ModuleSyncAdapter = {
  dataset: 'workspace',
  handledTables: ['korvel_businesses', 'korvel_branches'],
  bootstrapsFirst: true,
  bootstrap: refreshWorkspace,
  applyChanges: refreshWorkspace,
};

/** The datasets that this app can already keep. The others are registered by the services that own their records. */
export function registerProjectionAdapters(): void {
  registerModuleSyncAdapter(workspaceAdapter);
  for (const dataset of VERTICAL_DATASETS) registerModuleSyncAdapter(verticalAdapter(dataset));
}
