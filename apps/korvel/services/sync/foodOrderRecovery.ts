/*
 * Gathers every reason to pull, such as a changed row, a joined channel, a returning network or a
 * sign-in, into one short timer for one branch. Each source goes through trigger, which sets flags
 * and schedules drain; drain takes the flags and a batch of ids, checks the session and hands both
 * to pull. All state lives in the closure of one call. One drain runs at a time, and what comes in
 * meanwhile is scheduled when it ends.
 */
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { verticalPosService } from '@/apps/korvel/services/pos/verticalPosService';
import { appState } from '@/platform/appState';
import { supabase } from '@/platform/supabase';
import { onConnectivityChange } from './connectivity';
import { synchronizeModuleScope } from './moduleSyncEngine';
import type { ModuleSyncChange, ModuleSyncScope } from './moduleSyncRecords';
import { enabledSyncDatasets } from './syncModules';
import { VERTICAL_MUTATIONS_TABLE } from './verticalOutbox';

const DATASET = 'food_service';
const DRAIN_AFTER_MS = 20;
const IDS_A_DRAIN = 100;
const WATCHED_TYPES = new Set<unknown>(['operational_order', 'preparation_ticket']);

/**
 * Shows other devices' orders and kitchen tickets almost at once: pulls each change that the cloud announces, and
 * after any gap in the announcements pushes and pulls everything. Answers how to stop it.
 */
export function startFoodOrderRealtimeRecovery(scope: ModuleSyncScope): () => void {
  const client = supabase;
  const { module, businessId, branchId, userId } = scope;
  if (!client || !userId) return () => {};

  // A set, so an order announced three times before a drain is pulled once; the oldest ids go
  // first.
  const pendingIds = new Set<string>();
  let stopped = false;
  let draining = false;
  let fullPass = false;
  // Cleared when a drain begins, so at its end it is true only if something came in during it.
  let triggered = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const schedule = () => {
    // A running timer is kept, not restarted: a steady stream of changes cannot put the drain off
    // beyond 20 ms.
    if (!draining) timer ??= setTimeout(() => void drain(), DRAIN_AFTER_MS);
  };

  const trigger = (everything: boolean) => {
    if (stopped) return;
    triggered = true;
    fullPass ||= everything;
    schedule();
  };

  const signedInHere = async () => {
    const { data, error } = await client.auth.getSession();
    // An error lands in the catch of drain and leads to a full pass later, whereas another user's
    // session is a plain false and the batch is dropped.
    if (error) throw error;
    return !stopped && data.session?.user.id === userId;
  };

  /** What was missed since the last pull; a device that cannot tell reads everything again. */
  const pullMissed = async () => {
    const enabled = await enabledSyncDatasets(module, businessId, branchId);
    if (!enabled.includes(DATASET)) {
      await verticalPosService.pullVerticalProjectionChanges(businessId, branchId);
      return;
    }
    const request = { ...scope, datasets: [DATASET], reason: 'food_recovery', allowSnapshot: true };
    await synchronizeModuleScope(request);
  };

  const pull = async (everything: boolean, ids: readonly string[]) => {
    // A full pass ignores the ids it was given, as it reads what they stand for anyway.
    if (everything) {
      await verticalPosService.syncPending(businessId);
      if (stopped) return;
      await pullMissed();
    } else if (ids.length > 0) {
      const changes = ids.map(
        (entityId): ModuleSyncChange => ({
          version: 0,
          module,
          dataset: DATASET,
          table: VERTICAL_MUTATIONS_TABLE,
          entityId,
          operation: 'UPDATE',
          changedAt: new Date().toISOString(),
        }),
      );
      await verticalPosService.pullFoodServiceUpdates(businessId, branchId, undefined, changes);
    }
    if (!stopped) cacheAsideService.publish(['operations', 'transactions']);
  };

  async function drain() {
    // Without this, the ??= in schedule would keep the spent handle and no further drain would
    // ever start.
    timer = undefined;
    if (stopped || draining) return;
    draining = true;
    // Flags and ids are taken before the first await. An order announced again while it is being
    // pulled therefore enters the set anew and gets another pull.
    triggered = false;
    const everything = fullPass;
    fullPass = false;
    const ids = [...pendingIds].slice(0, IDS_A_DRAIN);
    for (const id of ids) pendingIds.delete(id);
    try {
      if (await signedInHere()) await pull(everything, ids);
    } catch {
      // The ids are already out of the set, so only a full pass can make up for them. It waits for
      // the next trigger, unless ids are left or something came in meanwhile.
      fullPass = true;
    }
    draining = false;
    if (!stopped && (pendingIds.size > 0 || triggered)) schedule();
  }

  const channel = client
    .channel(`food-order-recovery:${branchId}:${Date.now()}`)
    .on<Record<string, unknown>>(
      'postgres_changes',
      {
        event: '*',
        schema: 'public',
        table: VERTICAL_MUTATIONS_TABLE,
        filter: `business_id=eq.${businessId}`,
      },
      ({ new: row }) => {
        // A deleted row arrives with an empty new record, so it has no id and is passed over. The
        // subscription filters by business alone, hence the branch check.
        const { id, branch_local_id: branch, entity_type: type } = row as Record<string, unknown>;
        if (!id || branch !== branchId || !WATCHED_TYPES.has(type)) return;
        pendingIds.add(String(id));
        trigger(false);
      },
    )
    .subscribe((status) => {
      if (status === 'SUBSCRIBED') trigger(true);
    });
  const stopConnectivity = onConnectivityChange((online) => {
    if (online) trigger(true);
  });
  const stopAppState = appState.subscribe((state) => {
    if (state === 'active') trigger(true);
  });
  const { data: signIns } = client.auth.onAuthStateChange((event) => {
    if (event === 'SIGNED_IN' || event === 'TOKEN_REFRESHED') trigger(true);
  });

  return () => {
    // Set before the rest, since a drain that is under way is not interrupted but looks at this
    // flag between its steps.
    stopped = true;
    clearTimeout(timer);
    stopConnectivity();
    stopAppState();
    signIns.subscription.unsubscribe();
    void client.removeChannel(channel);
  };
}
