import { allOutboxes } from '@/apps/korvel/offline/store/outbox';
import { allWaitingGroups, countEntered, endRestsOfRefused } from '@/apps/korvel/offline/store/waitingRows';
import { notePlaces } from '@/apps/korvel/offline/sync/leftPlaces';
import { tillOf } from '@/apps/korvel/services/cloud/cloudSession';
import { connectRecordKinds } from '@/apps/korvel/services/cloud/recordSync';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { withinTime } from '@/platform/values/withinTime';
import { lastTillStanding } from './tillSignIn';

const LONGEST_MS = 15_000;

async function sendInTurn(): Promise<void> {
  const inTurn = [...allOutboxes()].sort((a, b) => a.order - b.order);
  // The first time may join an upload that was under way, and is refused.
  for (let turn = 0; turn < 2 && (await allWaitingGroups()).length > 0; turn += 1) {
    await endRestsOfRefused();
    for (const outbox of inTurn) await outbox.flush().catch(() => undefined);
  }
}

/**
 * Hands in what is left on a phone whose holder has lost their place, since it goes home with them, and on a
 * till whose branch was closed. The cloud keeps what they had entered until whoever answers for the branch
 * has decided about it. Answers how much of it is still here.
 */
export async function handInWhatIsLeft(): Promise<number> {
  connectRecordKinds();
  const user = (await readStoredAuthSession())?.user;
  const till = tillOf(user);
  if (user && till && lastTillStanding() === 'closed') {
    notePlaces(user.id, [{ business_id: till.businessId, branch_id: till.branchId, status: 'closed' }]);
  }
  // On a line that has died, they are told all the same.
  await withinTime(sendInTurn(), LONGEST_MS, 'late').catch(() => undefined);
  return countEntered();
}
