import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { openCloud } from '@/platform/cloud/openCloud';
import { rolloutFlags } from './cloudStores';

export const BUSINESS_SYNC_MODULES = [
  'retail',
  'cafe',
  'resto',
  'hardware',
  'fitness',
  'clinic',
  'laundry',
  'duvozoz',
] as const;

export type SyncModuleKey = (typeof BUSINESS_SYNC_MODULES)[number];
export type SyncDatasetMode = 'state' | 'append_only' | 'aggregate' | 'asset_metadata';

export interface SyncDataset {
  key: string;
  mode: SyncDatasetMode;
}

const dataset = (key: string, mode: SyncDatasetMode = 'state'): SyncDataset => ({ key, mode });

const COMMON_DATASETS: readonly SyncDataset[] = [
  dataset('workspace'),
  dataset('catalog'),
  dataset('inventory'),
  dataset('sales', 'append_only'),
  dataset('cash', 'aggregate'),
  dataset('customers'),
  dataset('loyalty'),
  dataset('purchasing'),
  dataset('payables'),
  dataset('employees'),
  dataset('wages'),
  dataset('reports', 'aggregate'),
  dataset('notifications', 'append_only'),
  dataset('timeline', 'append_only'),
];

const MODULE_DATASETS: Record<SyncModuleKey, readonly SyncDataset[]> = {
  retail: [dataset('operations')],
  cafe: [dataset('food_service'), dataset('operations')],
  resto: [dataset('food_service'), dataset('operations')],
  hardware: [dataset('hardware'), dataset('quotations')],
  fitness: [dataset('fitness'), dataset('operations')],
  clinic: [dataset('clinic'), dataset('operations')],
  laundry: [dataset('laundry'), dataset('operations')],
  duvozoz: [dataset('quotations'), dataset('operations'), dataset('documents', 'asset_metadata')],
};

export function isModuleKey(text: string | null | undefined): text is SyncModuleKey {
  return BUSINESS_SYNC_MODULES.some((key) => key === text);
}

export function moduleKeyForVertical(verticalId: string | null | undefined): SyncModuleKey | null {
  return isModuleKey(verticalId) ? verticalId : null;
}

/**
 * The module by which a business is pulled. An edition without one of its own has what every shop has: its second device
 * would otherwise never hear of the first one's products, staff and sales.
 */
export const pulledModuleOf = (verticalId: string | null | undefined): SyncModuleKey =>
  moduleKeyForVertical(verticalId) ?? 'retail';

const LISTED_DATASETS = new Set(
  [...COMMON_DATASETS, ...Object.values(MODULE_DATASETS).flat()].map(({ key }) => key),
);

/** Datasets that kinds of records name by their `access`, and no list above: every business has them. */
function declaredDatasets(): SyncDataset[] {
  const named = new Set(recordKinds().flatMap(({ options: { access } }) => access?.dataset ?? []));
  return [...named].filter((key) => !LISTED_DATASETS.has(key)).map((key) => dataset(key));
}

export function datasetsForModule(module: string): readonly SyncDataset[] {
  return isModuleKey(module) ? [...COMMON_DATASETS, ...MODULE_DATASETS[module], ...declaredDatasets()] : [];
}

export function datasetMode(module: string, key: string): SyncDatasetMode | null {
  return datasetsForModule(module).find((entry) => entry.key === key)?.mode ?? null;
}

export const isSyncDataset = (key: string): boolean =>
  LISTED_DATASETS.has(key) || declaredDatasets().some((declared) => declared.key === key);

export const moduleDatasetFlagKey = (module: string, businessId: string, branchId: string, key: string) =>
  `${module}:${businessId}:${branchId}:${key}`;

function enabledAmong(flags: Record<string, boolean>, module: string, businessId: string, branchId: string) {
  return datasetsForModule(module)
    .map((entry) => entry.key)
    .filter((key) => flags[moduleDatasetFlagKey(module, businessId, branchId, key)] === true);
}

export async function enabledSyncDatasets(
  module: string,
  businessId: string,
  branchId: string,
): Promise<string[]> {
  return enabledAmong(await rolloutFlags.load(), module, businessId, branchId);
}

export async function setModuleDatasetSyncFlag(
  module: string,
  businessId: string,
  branchId: string,
  key: string,
  enabled: boolean,
): Promise<void> {
  const flag = moduleDatasetFlagKey(module, businessId, branchId, key);
  await rolloutFlags.update((flags) => ({ ...flags, [flag]: enabled }));
}

/** Asks the cloud which datasets this device pulls; without an answer the last one stands. */
export async function refreshModuleDatasetSyncFlags(
  module: string,
  businessId: string,
  branchId: string,
): Promise<string[]> {
  const client = await openCloud();
  if (!client) return enabledSyncDatasets(module, businessId, branchId);
  const { data, error } = await client.rpc('business_module_sync_rollout_flags', {
    p_business_id: businessId,
    p_branch_id: branchId,
    p_module: module,
    p_app_version: buildSettings.appVersion,
  });
  const answered: unknown = error ? null : data?.flags;
  if (!Array.isArray(answered)) return enabledSyncDatasets(module, businessId, branchId);
  const decided: Record<string, boolean> = {};
  for (const entry of answered as Array<{ dataset?: unknown; enabled?: unknown } | null>) {
    const key = String(entry?.dataset ?? '');
    if (datasetMode(module, key) === null) continue;
    decided[moduleDatasetFlagKey(module, businessId, branchId, key)] = entry?.enabled === true;
  }
  const flags = await rolloutFlags.update((current) => ({ ...current, ...decided }));
  return enabledAmong(flags, module, businessId, branchId);
}
