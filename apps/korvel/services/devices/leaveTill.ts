import { seatNow } from '@/apps/korvel/offline/devices/seats';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { allOutboxes } from '@/apps/korvel/offline/store/outbox';
import { allWaitingGroups, countEntered, endRestsOfRefused } from '@/apps/korvel/offline/store/waitingRows';
import { notePlaces } from '@/apps/korvel/offline/sync/leftPlaces';
import { tillOf } from '@/apps/korvel/services/cloud/cloudSession';
import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { operationalSyncCoordinator } from '@/apps/korvel/services/sync/operationalSyncCoordinator';
import { connectRecordKinds } from '@/apps/korvel/services/sync/recordSync';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { withinTime } from '@/platform/values/withinTime';
import { lastTillStanding } from './tillSignIn';

const LONGEST_MS = 5000;
const LEFT_LONGEST_MS = 15_000;

/**
 * Before somebody leaves: with a network everything goes up in their own name, and nobody writes anything into their seat any
 * more. What waits after that, or without a network, is handed in by whoever works here next.
 */
export async function handIn({ businessId }: KorvelSession): Promise<void> {
  const seat = await seatNow(businessId);
  if (!seat || !(await isDeviceOnline())) return;
  if ((await allWaitingGroups()).length > 0) {
    // A PIN that was faster than its employee is taken now, or when the owner comes back.
    await endRestsOfRefused();
    await operationalSyncCoordinator.drain('logout', { maxDurationMs: LONGEST_MS });
  }
  if ((await allWaitingGroups()).some((group) => group.includes(seat.id))) return;
  const cloud = await openCloud();
  await cloud?.rpc('korvel_leave_seat');
}

async function sendInTurn(): Promise<void> {
  const inTurn = [...allOutboxes()].sort((a, b) => a.order - b.order);
  // The first time may join an upload that was under way, and is refused.
  for (let turn = 0; turn < 2 && (await allWaitingGroups()).length > 0; turn += 1) {
    await endRestsOfRefused();
    for (const outbox of inTurn) await outbox.flush().catch(() => undefined);
  }
}

/**
 * For a phone whose holder has lost their place, since it goes home with them, and for a till whose branch was closed. The cloud keeps
 * what they had entered until whoever answers for the branch has decided about it. Answers how much of it is still here.
 */
export async function handInWhatIsLeft(): Promise<number> {
  connectRecordKinds();
  const user = (await readStoredAuthSession())?.user;
  const till = tillOf(user);
  if (user && till && lastTillStanding() === 'closed') {
    notePlaces(user.id, [{ business_id: till.businessId, branch_id: till.branchId, status: 'closed' }]);
  }
  // On a line that has died, they are told all the same.
  await withinTime(sendInTurn(), LEFT_LONGEST_MS, 'late').catch(() => undefined);
  return countEntered();
}
