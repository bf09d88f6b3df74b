import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isPulledWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { OF_SECURITY } from '@/apps/korvel/services/audit/auditCloud';
import { noteContact } from '@/apps/korvel/services/cloud/branchContact';
import { onConnectivityChange } from '@/apps/korvel/services/cloud/connectivity';
import { attendModuleScope, scheduleModuleSync } from '@/apps/korvel/services/cloud/pullEngine';
import type { ModuleSyncScope } from '@/apps/korvel/services/cloud/pullTypes';
import { datasetMode, refreshModuleDatasetSyncFlags } from '@/apps/korvel/services/cloud/syncModules';
import { registerBranchReset } from '@/apps/korvel/services/cloud/syncRegistry';
import { recordModuleSyncTelemetry } from '@/apps/korvel/services/cloud/syncTelemetry';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { getDeviceModeSync, isSeatDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { appState } from '@/platform/app/appState';
import { supabase } from '@/platform/cloud/supabase';

const LOST = new Set(['CHANNEL_ERROR', 'TIMED_OUT', 'CLOSED']);

const SAFETY_PULL_MS = 270_000;
const SAFETY_SPREAD_MS = 60_000;

/** Scopes whose dedicated device has already found something to pull in this run of the app. */
const bootstrapped = new Set<string>();
let subscriptions = 0;

function pull(scope: ModuleSyncScope, reason: string, delayMs: number) {
  scheduleModuleSync({ ...scope, reason, allowSnapshot: true }, delayMs);
}

/** Pulls as soon as the cloud announces that something in the scope has changed. */
function subscribeModuleSyncHeads(scope: ModuleSyncScope): () => void {
  const client = supabase;
  const { module, businessId, branchId } = scope;
  if (!client || !isPulledWorkspaceScope(businessId, branchId)) return () => {};
  const scopeKeys = new Set([`business:${businessId}`, `branch:${branchId}`]);
  const delayMs = datasetMode(module, 'food_service') ? 20 : 75;
  let lost = false;
  subscriptions += 1;
  const channel = client
    .channel(`business-module-sync-${module}-${branchId}-${Date.now()}-${subscriptions}`)
    .on<Record<string, unknown>>(
      'postgres_changes',
      {
        event: '*',
        schema: 'public',
        table: 'business_module_sync_heads',
        filter: `business_id=eq.${businessId}`,
      },
      (change) => {
        const row = change.new as Record<string, unknown>;
        const moduleKey = row.module_key ?? 'shared';
        if (moduleKey !== 'shared' && moduleKey !== module) return;
        if (scopeKeys.has(String(row.scope_key ?? ''))) pull(scope, 'realtime', delayMs);
      },
    )
    .on<Record<string, unknown>>(
      'postgres_changes',
      {
        event: 'INSERT',
        schema: 'public',
        table: 'korvel_monitoring_events',
        filter: `entity_type=in.(${OF_SECURITY.join()})`,
      },
      // The trail is pulled by nobody: whoever shows what was done to a PIN asks for it.
      ({ new: event }) => {
        if (event.branch_id === branchId) cacheAsideService.publish(['security']);
      },
    )
    .subscribe((status) => {
      if (LOST.has(status)) lost = true;
      // A line that this device has closed itself is no broken one.
      if (status !== 'CLOSED') noteContact('line', status === 'SUBSCRIBED');
      if (status !== 'SUBSCRIBED') return;
      // Nobody was told of what changed until now, and the first pull may have been quicker.
      pull(scope, 'realtime', 0);
      if (!lost) return;
      lost = false;
      void recordModuleSyncTelemetry({
        kind: 'realtime_reconnect',
        module,
        businessId,
        branchId,
        durationMs: 0,
      });
    });
  return () => {
    noteContact('line', true);
    void client.removeChannel(channel);
  };
}

/** Keeps one workspace pulled while the app runs. Answers how to stop it. */
export function startModuleLifecycleSync(scope: ModuleSyncScope): () => void {
  const { module, businessId, branchId, userId } = scope;
  if (!isPulledWorkspaceScope(businessId, branchId)) return () => {};
  const scopeKey = `${module}:${businessId}:${branchId}`;
  const isDedicated = isSeatDeviceMode(getDeviceModeSync());
  const stops: Array<() => void> = [attendModuleScope(scope)];
  let stopped = false;
  let bootstrapping = false;

  /** A device in a fixed role first makes sure that it still works for its user. */
  async function bootstrapDedicated() {
    if (stopped || bootstrapping || !supabase) return;
    bootstrapping = true;
    try {
      const { data } = await supabase.auth.getSession();
      if (stopped || !data.session || data.session.user.id !== userId) return;
      const enabled = await refreshModuleDatasetSyncFlags(module, businessId, branchId);
      if (stopped || enabled.length === 0) return;
      bootstrapped.add(scopeKey);
      pull(scope, 'login_restore', 0);
    } catch {
      // The next trigger tries again.
    } finally {
      bootstrapping = false;
    }
  }

  const refreshAndPull = async (reason: string) => {
    await refreshModuleDatasetSyncFlags(module, businessId, branchId).catch(() => {});
    if (!stopped) pull(scope, reason, 50);
  };

  if (isDedicated) {
    if (!bootstrapped.has(scopeKey)) void bootstrapDedicated();
    let signInTimer: ReturnType<typeof setTimeout> | undefined;
    const signIns = supabase?.auth.onAuthStateChange((event) => {
      if (event !== 'SIGNED_IN' && event !== 'TOKEN_REFRESHED') return;
      clearTimeout(signInTimer);
      signInTimer = setTimeout(() => void bootstrapDedicated(), 0);
    });
    stops.push(() => {
      clearTimeout(signInTimer);
      signIns?.data.subscription.unsubscribe();
    });
  }
  stops.push(subscribeModuleSyncHeads(scope));
  // Records that a new right opens have to come, and those that its loss closes have to go, before anybody
  // looks again.
  stops.push(roleManagementService.subscribe(() => pull(scope, 'rights', 50)));
  // An emptied device has everything to pull that the business still has.
  stops.push(registerBranchReset({ name: 'pull', forget: () => pull(scope, 'reset', 50) }));
  stops.push(
    onConnectivityChange((online) => {
      if (!online) return;
      if (isDedicated) void bootstrapDedicated();
      else pull(scope, 'connectivity', 50);
    }),
    appState.subscribe((state) => {
      if (state === 'active') void (isDedicated ? bootstrapDedicated() : refreshAndPull('foreground'));
    }),
  );

  let safetyTimer: ReturnType<typeof setTimeout> | undefined;
  const armSafetyPull = () => {
    safetyTimer = setTimeout(
      () => {
        if (appState.current() === 'active') {
          if (isDedicated) void bootstrapDedicated();
          else pull(scope, 'visible_safety_check', 50);
        }
        armSafetyPull();
      },
      SAFETY_PULL_MS + Math.floor(Math.random() * (SAFETY_SPREAD_MS + 1)),
    );
  };
  armSafetyPull();

  return () => {
    stopped = true;
    clearTimeout(safetyTimer);
    for (const stop of stops.splice(0)) stop();
  };
}
