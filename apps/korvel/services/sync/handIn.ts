import { sittingNow } from '@/apps/korvel/offline/devices/sittings';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { allWaitingGroups, endRestsOfRefused } from '@/apps/korvel/offline/store/waitingRows';
import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { openCloud } from '@/platform/cloud/openCloud';
import { operationalSyncCoordinator } from './operationalSyncCoordinator';

const LONGEST_MS = 5000;

/**
 * Hands in what waits before somebody leaves: with a network everything goes up in their own name, and nobody
 * writes anything into their sitting any more. What waits after that, or without a network, is handed in by
 * whoever works here next.
 */
export async function handIn({ businessId }: KorvelSession): Promise<void> {
  const sitting = await sittingNow(businessId);
  if (!sitting || !(await isDeviceOnline())) return;
  if ((await allWaitingGroups()).length > 0) {
    // A PIN that was faster than its employee is taken now, or when the owner comes back.
    await endRestsOfRefused();
    await operationalSyncCoordinator.drain('logout', { maxDurationMs: LONGEST_MS });
  }
  if ((await allWaitingGroups()).some((group) => group.includes(sitting.id))) return;
  const cloud = await openCloud();
  await cloud?.rpc('korvel_end_sitting');
}
