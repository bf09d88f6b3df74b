import { keepTold, type Seat, seatNow, seatsAt } from '@/apps/korvel/offline/devices/seats';
import { inTurnOfTill, tillKeyOf } from '@/apps/korvel/offline/devices/tillKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { allWaitingGroups } from '@/apps/korvel/offline/store/waitingRows';
import { tillOf } from '@/apps/korvel/services/cloud/cloudSession';
import { typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';

/** Lists the seats that the cloud has not heard of yet, with what proves who sat there. */
export async function seatsToTell(branch: BranchScope): Promise<{ seats: Seat[]; told: object[] }> {
  const seats = (await seatsAt(branch)).filter(({ isTold, endedAt }) => !isTold || endedAt === undefined);
  const told = seats.map(({ id, userId, employeeId, beganAt, endedAt, key }) => ({
    id,
    userId,
    employeeId,
    beganAt,
    endedAt,
    key,
    ...(employeeId && typedPinOf(employeeId)),
  }));
  return { seats, told };
}

export const keepToldSeats = async (seats: readonly Seat[]): Promise<void> =>
  keepTold(seats, await allWaitingGroups());

/**
 * Tells the cloud of the seats on this till when somebody signs in with an account of their own: they hand in
 * what others have left there, and the cloud has to know whose it is. A till tells of its seats when it signs
 * in itself. `isAgain`: they have another sign-in than before.
 */
export async function tellSeats(businessId: string, isAgain = false): Promise<void> {
  const seat = await seatNow(businessId);
  const isUntold = async (branch: BranchScope) =>
    isAgain || (await seatsAt(branch)).some(({ isTold }) => !isTold);
  if (!seat || !(await isUntold(seat)) || tillOf((await readStoredAuthSession())?.user)) return;
  await inTurnOfTill(async () => {
    const key = await tillKeyOf(seat);
    if (!key || key.isDisconnected || !(await isUntold(seat))) return;
    const cloud = await openCloud();
    if (!cloud) throw new Error('Network request failed');
    const { seats, told } = await seatsToTell(seat);
    for (const secret of [key.secret, key.next]) {
      if (!secret) continue;
      const { data: isKnown } = await cloud
        .rpc('korvel_take_seat', { p_till_id: key.id, p_secret: secret, p_seats: told })
        .throwOnError();
      if (isKnown) return keepToldSeats(seats);
    }
  });
}
