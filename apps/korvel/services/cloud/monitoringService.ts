import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { supabase } from '@/platform/cloud/supabase';
import { type BranchSummary, parseBranchSummary } from './branchSummary';
import { type MonitorStatus, monitorScopeKey, tellBranchWatchers, watchBranch } from './monitorChannel';

/** One cached page of a monitored dataset, so that the owner's screens paint at once and without a network. */
export interface MonitoringPage {
  scope: string;
  dataset: string;
  page: number;
  records: unknown[];
  nextCursor?: string;
  serverUpdatedAt?: string;
  updatedAt: string;
}

const MAX_PAGES = 32;
const MAX_PAGES_OF_A_DATASET = 2;

const pages = createJsonStore<MonitoringPage[]>({
  key: 'korvel.monitoring.pages.v2',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
  rebuildable: true,
});

const summaries = createJsonStore<Record<string, BranchSummary>>({
  key: 'korvel.monitoring.summaries.v1',
  defaults: () => ({}),
  normalize: (stored) =>
    typeof stored === 'object' && stored !== null && !Array.isArray(stored)
      ? (stored as Record<string, BranchSummary>)
      : {},
  rebuildable: true,
});

/** Goes before what is stored. Null since something has changed in the scope. */
const known = new Map<string, BranchSummary | null>();
let changes = 0;
const resetAt = new Map<string, number>();

const VERSION_COLUMNS = [
  ['korvel_feature_monitor_snapshots', 'updated_at'],
  ['korvel_transactions', 'created_at'],
  ['korvel_cashbox_snapshots', 'updated_at'],
  ['korvel_remittances', 'updated_at'],
  ['korvel_payroll_records', 'updated_at'],
  ['korvel_attendance_records', 'updated_at'],
  ['korvel_bills', 'updated_at'],
] as const;

/** Rows from before a branch reset may still be on their way from the cloud. */
function isSince(record: unknown, epoch: number): boolean {
  if (typeof record !== 'object' || record === null) return false;
  const row = record as Record<string, unknown>;
  const time = Date.parse(String(row.updatedAt ?? row.updated_at ?? row.createdAt ?? row.created_at ?? ''));
  return time >= epoch;
}

async function readCachedBranchSummary(businessId: string, branchId: string): Promise<BranchSummary | null> {
  const key = monitorScopeKey(businessId, branchId);
  const stored = await summaries.load().catch((): Record<string, BranchSummary> => ({}));
  return known.has(key) ? (known.get(key) ?? null) : (stored[key] ?? null);
}

async function readCloudSummary(businessId: string, branchId: string): Promise<BranchSummary | null> {
  if (!supabase || !isPulledWorkspaceScope(businessId, branchId)) return null;
  const scope = { p_business_id: businessId, p_branch_id: branchId };
  const [summary, unread] = await Promise.all([
    supabase.rpc('korvel_monitor_branch_summary', { ...scope, p_business_date: null }),
    supabase.rpc('korvel_monitor_notification_unread_count', scope),
  ]);
  if (summary.error) throw new Error(`Owner monitoring summary failed: ${summary.error.message}`);
  if (!summary.data) throw new Error('Owner monitoring summary returned no data.');
  return parseBranchSummary(summary.data, unread.error ? 0 : Number(unread.data) || 0);
}

/** What an owner sees of a branch from another device. */
export const crossDeviceMonitoringService = {
  subscribe(
    businessId: string,
    branchId: string,
    onChange?: (dataset: string) => void,
    onStatus?: (status: MonitorStatus) => void,
  ): () => void {
    const onRowChange = () => crossDeviceMonitoringService.invalidate(businessId, branchId);
    return watchBranch(businessId, branchId, { onRowChange, onChange, onStatus });
  },

  readCachedBranchSummary,

  async getBranchSummary(
    businessId: string,
    branchId: string,
    { force = false }: { force?: boolean } = {},
  ): Promise<BranchSummary | null> {
    const cached = force ? null : await readCachedBranchSummary(businessId, branchId);
    if (cached) return cached;
    const seen = changes;
    const summary = await readCloudSummary(businessId, branchId);
    if (!summary) return null;
    const key = monitorScopeKey(businessId, branchId);
    // What changed while the cloud was adding up may not be in its answer.
    known.set(key, seen === changes ? summary : null);
    // A summary that could not be kept is still the answer.
    void summaries.update((current) => ({ ...current, [key]: summary })).catch(() => {});
    return summary;
  },

  invalidate(businessId: string, branchId: string): void {
    changes += 1;
    known.set(monitorScopeKey(businessId, branchId), null);
  },

  async readPage(
    businessId: string,
    branchId: string,
    dataset: string,
    page: number,
  ): Promise<MonitoringPage | undefined> {
    const scope = monitorScopeKey(businessId, branchId);
    const stored = await pages.load().catch((): MonitoringPage[] => []);
    return stored.find((entry) => entry.scope === scope && entry.dataset === dataset && entry.page === page);
  },

  async storePage(
    businessId: string,
    branchId: string,
    dataset: string,
    page: number,
    records: readonly unknown[],
    options: { nextCursor?: string; serverUpdatedAt?: string } = {},
  ): Promise<void> {
    const scope = monitorScopeKey(businessId, branchId);
    const epoch = resetAt.get(scope);
    const stored: MonitoringPage = {
      scope,
      dataset,
      page,
      records: epoch === undefined ? [...records] : records.filter((record) => isSince(record, epoch)),
      ...options,
      updatedAt: new Date().toISOString(),
    };
    const isSibling = (entry: MonitoringPage) => entry.scope === scope && entry.dataset === dataset;
    await pages.update((current) =>
      [
        stored,
        ...current
          .filter((entry) => isSibling(entry) && entry.page !== page)
          .sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt))
          .slice(0, MAX_PAGES_OF_A_DATASET - 1),
        ...current.filter((entry) => !isSibling(entry)),
      ].slice(0, MAX_PAGES),
    );
  },

  /** A text that changes whenever anything monitored does; null outside the cloud. */
  async getFeatureVersionToken(businessId: string, branchId: string): Promise<string | null> {
    const client = supabase;
    if (!client || !isPulledWorkspaceScope(businessId, branchId)) return null;
    const parts = await Promise.all(
      VERSION_COLUMNS.map(async ([table, column]) => {
        const { data, error } = await client
          .from(table)
          .select(column)
          .eq('business_id', businessId)
          .eq('branch_id', branchId)
          .order(column, { ascending: false })
          .limit(1);
        if (error) return null;
        const newest = (data as Array<Record<string, unknown>>)[0]?.[column];
        return `${table}:${newest ?? ''}`;
      }),
    );
    const readable = parts.filter((part) => part !== null);
    if (readable.length === 0) throw new Error('Owner monitoring version checks are unavailable.');
    return readable.join('|');
  },

  async clearScopeAfterReset(businessId: string, branchId: string): Promise<void> {
    const scope = monitorScopeKey(businessId, branchId);
    resetAt.set(scope, Date.now());
    crossDeviceMonitoringService.invalidate(businessId, branchId);
    await pages.update((current) => current.filter((entry) => entry.scope !== scope));
    await summaries.update(({ [scope]: _cleared, ...others }) => others);
    tellBranchWatchers(businessId, branchId, [
      'transactions',
      'timeline',
      'notifications',
      'cashboxes',
      'features',
      'inventory',
      'remittances',
      'payroll',
    ]);
    cacheAsideService.publish([
      'transactions',
      'cashbox',
      'sales_summary',
      'reports',
      'timeline',
      'notifications',
      'operations',
      'payroll',
      'customers',
      'inventory',
    ]);
  },
};
