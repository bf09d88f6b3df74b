import type { RealtimeChannel } from '@supabase/supabase-js';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { supabase } from '@/platform/cloud/supabase';
import type { JsonRecord } from './pullTypes';

export type MonitorStatus = 'connecting' | 'live' | 'error' | 'offline';

interface MonitorChannel {
  channel: RealtimeChannel;
  listeners: Set<(dataset: string) => void>;
  statusListeners: Set<(status: MonitorStatus) => void>;
  status: MonitorStatus;
  references: number;
  releaseTimer?: ReturnType<typeof setTimeout>;
}

/** Leaving one monitoring screen for the next must not join the channel anew. */
const RELEASE_AFTER_MS = 5000;

const PAYROLL_DOMAINS = ['payroll', 'reports', 'notifications'];
const STOCK_DOMAINS = ['inventory', 'reports'];

const WATCHED_TABLES: ReadonlyArray<{ table: string; dataset: string; domains: string[] }> = [
  {
    table: 'korvel_transactions',
    dataset: 'transactions',
    domains: ['transactions', 'reports', 'timeline', 'notifications'],
  },
  { table: 'korvel_cashbox_snapshots', dataset: 'cashboxes', domains: ['cashbox', 'reports'] },
  {
    table: 'korvel_remittances',
    dataset: 'remittances',
    domains: ['cashbox', 'transactions', 'reports', 'payroll', 'notifications'],
  },
  { table: 'korvel_payroll_records', dataset: 'payroll', domains: PAYROLL_DOMAINS },
  { table: 'korvel_payroll_periods', dataset: 'payroll', domains: PAYROLL_DOMAINS },
  { table: 'korvel_attendance_records', dataset: 'attendance', domains: PAYROLL_DOMAINS },
  { table: 'korvel_bills', dataset: 'bills', domains: ['reports', 'notifications'] },
  { table: 'korvel_monitoring_events', dataset: 'timeline', domains: ['timeline', 'notifications'] },
  { table: 'korvel_notifications', dataset: 'notifications', domains: ['notifications'] },
  {
    table: 'korvel_feature_monitor_snapshots',
    dataset: 'features',
    domains: ['reports', 'operations', 'payroll', 'customers', 'inventory'],
  },
  { table: 'korvel_inventory', dataset: 'inventory', domains: STOCK_DOMAINS },
  { table: 'korvel_inventory_transfers', dataset: 'inventory', domains: STOCK_DOMAINS },
];

/** These features are added up over all branches. */
const SUMMED: readonly string[] = ['transactions', 'cashbox', 'inventory'];
/** Other branches may sell without a pause: their sums are read anew so often at most. */
const OTHERS_REST_MS = 5000;

const ALL_DOMAINS = [...new Set(WATCHED_TABLES.flatMap(({ domains }) => domains))];

const channels = new Map<string, MonitorChannel>();
let opened = 0;

const monitorScopeKey = (businessId: string, branchId: string) => `${businessId}:${branchId}`;

/** A row that names branches concerns only those; a row that names none concerns every branch. */
export function concernsBranch(row: JsonRecord, branchId: string): boolean {
  if (row.branch_id) return row.branch_id === branchId;
  if (!row.source_branch_id && !row.target_branch_id) return true;
  return row.source_branch_id === branchId || row.target_branch_id === branchId;
}

function statusOf(report: string): MonitorStatus {
  if (report === 'SUBSCRIBED') return 'live';
  if (report === 'CHANNEL_ERROR' || report === 'TIMED_OUT') return 'error';
  return report === 'CLOSED' ? 'offline' : 'connecting';
}

function open(businessId: string, branchId: string): MonitorChannel | null {
  if (!supabase || !isPulledWorkspaceScope(businessId, branchId)) return null;
  const key = monitorScopeKey(businessId, branchId);
  const shared = channels.get(key);
  if (shared) {
    clearTimeout(shared.releaseTimer);
    return shared;
  }
  opened += 1;
  try {
    const monitor: MonitorChannel = {
      channel: supabase.channel(`korvel-monitor-${businessId}-${branchId}-${opened}`),
      listeners: new Set(),
      statusListeners: new Set(),
      status: 'connecting',
      references: 0,
    };
    for (const { table, dataset, domains } of WATCHED_TABLES) {
      monitor.channel.on<JsonRecord>(
        'postgres_changes',
        { event: '*', schema: 'public', table, filter: `business_id=eq.${businessId}` },
        (change) => {
          if (!concernsBranch(change.new ?? change.old ?? {}, branchId)) {
            if (domains.some((domain) => SUMMED.includes(domain)))
              cacheAsideService.publish(['other_branches'], OTHERS_REST_MS);
            return;
          }
          cacheAsideService.publish(domains);
          for (const listener of [...monitor.listeners]) listener(dataset);
        },
      );
    }
    monitor.channel.subscribe((report) => {
      monitor.status = statusOf(report);
      // Nobody was told of what changed until now, or while the line was cut.
      if (monitor.status === 'live') cacheAsideService.publish(ALL_DOMAINS);
      for (const listener of [...monitor.statusListeners]) listener(monitor.status);
    });
    channels.set(key, monitor);
    return monitor;
  } catch {
    return null;
  }
}

/** One channel for all who watch the same branch; it closes a moment after the last of them has left. */
export function watchBranch(
  businessId: string,
  branchId: string,
  watcher: {
    onChange?: (dataset: string) => void;
    onStatus?: (status: MonitorStatus) => void;
  },
): () => void {
  const { onChange, onStatus } = watcher;
  const monitor = open(businessId, branchId);
  if (!monitor) {
    onStatus?.('offline');
    return () => {};
  }
  // Wrapped, so that one function given twice is still two subscriptions.
  const changed = (dataset: string) => onChange?.(dataset);
  const reported = (status: MonitorStatus) => onStatus?.(status);
  monitor.references += 1;
  monitor.listeners.add(changed);
  monitor.statusListeners.add(reported);
  reported(monitor.status);

  let watching = true;
  return () => {
    if (!watching) return;
    watching = false;
    monitor.listeners.delete(changed);
    monitor.statusListeners.delete(reported);
    monitor.references -= 1;
    if (monitor.references > 0) return;
    monitor.releaseTimer = setTimeout(() => {
      const key = monitorScopeKey(businessId, branchId);
      if (monitor.references > 0 || channels.get(key) !== monitor) return;
      channels.delete(key);
      void supabase?.removeChannel(monitor.channel);
    }, RELEASE_AFTER_MS);
  };
}

export function tellBranchWatchers(businessId: string, branchId: string, datasets: readonly string[]): void {
  const monitor = channels.get(monitorScopeKey(businessId, branchId));
  if (!monitor) return;
  for (const dataset of datasets) for (const listener of [...monitor.listeners]) listener(dataset);
}
