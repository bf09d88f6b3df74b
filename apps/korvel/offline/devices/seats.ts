import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { businessOfPractice } from '@/apps/korvel/offline/workspace/isPractice';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { newUuid } from '@/platform/values/newUuid';

/**
 * Somebody at this device, from when they sit down until they leave. What they enter names their seat: it may go up days later,
 * while somebody else sits there.
 */
export interface Seat {
  id: string;
  businessId: string;
  branchId: string;
  userId: string;
  /** The employee who sat down with a quick PIN. */
  employeeId?: string;
  /** Their role and trade: these say what their account had let this device read. */
  role?: KorvelRole;
  businessVertical?: BusinessVerticalId;
  beganAt: string;
  endedAt?: string;
  /** By this the cloud knows that they still sit here. It is gone once they leave: the next one would be them. */
  key?: string;
  /** Some work is still to be done since they left: the app may have ended in the middle of it. */
  isLeaving?: true;
  /** The cloud knows of it, as it is. */
  isTold?: true;
}

const seats = createJsonStore<readonly Seat[]>({
  key: 'korvel.seats.v1',
  defaults: () => [],
  owner: 'installation',
});

const isTaken = ({ endedAt }: Seat) => endedAt === undefined;

type Sitter = Pick<Seat, 'businessId' | 'branchId' | 'userId' | 'employeeId' | 'role' | 'businessVertical'>;

const sitsThere = (seat: Seat, { businessId, branchId, userId, employeeId = seat.employeeId }: Sitter) =>
  isTaken(seat) &&
  seat.businessId === businessId &&
  seat.branchId === branchId &&
  seat.userId === userId &&
  seat.employeeId === employeeId;

/** Ends all seats that are taken. Somebody who goes on in another branch has not left the device. */
const ended = (all: readonly Seat[], next?: Sitter): readonly Seat[] => {
  const endedAt = new Date().toISOString();
  const end = ({ isTold: _, key: __, ...seat }: Seat): Seat => ({
    ...seat,
    endedAt,
    ...(seat.userId !== next?.userId && { isLeaving: true }),
  });
  return all.some(isTaken) ? all.map((seat) => (isTaken(seat) ? end(seat) : seat)) : all;
};

type Leaving = (seat: Seat) => Promise<unknown>;
const leavings = new Set<Leaving>();
let areAllKnown = false;

/** Adds something that has to be done before anybody else sits here. */
export function onSeatLeft(leaving: Leaving): void {
  leavings.add(leaving);
}

const hasLeft = ({ isLeaving }: Seat) => isLeaving === true;

async function carryOutLeavings(): Promise<void> {
  const all = await seats.load();
  const left = all.filter(hasLeft);
  if (left.length === 0) return;
  const done = new Set<string>();
  for (const one of left) {
    const isBack = all.some((other) => isTaken(other) && other.userId === one.userId);
    const results = isBack ? [] : await Promise.allSettled([...leavings].map((leaving) => leaving(one)));
    if (results.every(({ status }) => status === 'fulfilled')) done.add(one.id);
  }
  if (!areAllKnown) return;
  const tidied = ({ isLeaving: _, ...one }: Seat): Seat => one;
  await seats.update((now) => now.map((one) => (done.has(one.id) ? tidied(one) : one)));
}

/** Somebody has left, and their wages, say, still lie here. */
export const isSomebodyLeaving = async (): Promise<boolean> => (await seats.load()).some(hasLeft);

/** Once all that has to be done is known: also for whoever left while the app ended, or before it had loaded this. */
export function finishLeavings(): Promise<void> {
  areAllKnown = true;
  return carryOutLeavings();
}

/**
 * Answers which employee sits here, for somebody who goes on in another branch or comes back from practising:
 * the same PIN lets them in.
 */
const employeeWhoGoesOn = (all: readonly Seat[], { userId, businessId }: Sitter): string | undefined =>
  all.find(
    (one) =>
      isTaken(one) &&
      one.userId === userId &&
      businessOfPractice(one.businessId) === businessOfPractice(businessId),
  )?.employeeId;

async function seat(next: Sitter | undefined): Promise<void> {
  await seats.update((all) => {
    if (!next) return ended(all);
    if (all.some((one) => sitsThere(one, next))) return all;
    const { employeeId = employeeWhoGoesOn(all, next) } = next;
    return [
      ...ended(all, next),
      { ...next, employeeId, id: newUuid(), key: newUuid(), beganAt: new Date().toISOString() },
    ];
  });
  await carryOutLeavings();
}

/** Gives the device's seat to somebody. If they sit here already they stay; anybody else makes room. */
export const takeSeat = (sitter: Sitter): Promise<void> => {
  const { businessId, branchId, userId, employeeId, role, businessVertical } = sitter;
  return seat({ businessId, branchId, userId, employeeId, role, businessVertical });
};

export const leaveSeat = (): Promise<void> => seat(undefined);

/** The cloud has given them a user id of its own: what they entered before is theirs. */
export async function renameSitter(before: string, userId: string): Promise<void> {
  await seats.update((all) =>
    all.some((one) => one.userId === before)
      ? all.map((one) => (one.userId === before ? { ...one, userId } : one))
      : all,
  );
}

/**
 * The branches in which somebody has sat at this device, as long as that is remembered, the latest at the
 * end.
 */
export const seatedBranches = async (businessId: string): Promise<string[]> =>
  (await seats.load()).flatMap((one) => (one.businessId === businessId ? [one.branchId] : []));

/** The seat of whoever sits here now. */
export const seatNow = async (businessId: string): Promise<Seat | undefined> =>
  (await seats.load()).find((one) => isTaken(one) && one.businessId === businessId);

/** Whether something may wait that others have entered. */
export const hasEarlierSeats = async (): Promise<boolean> => (await seats.load()).length > 1;

/**
 * The seats of a branch, the oldest first. The cloud has to hear of a seat before it takes what was entered
 * there.
 */
export const seatsAt = async ({ businessId, branchId }: BranchScope): Promise<Seat[]> =>
  (await seats.load()).filter((one) => one.businessId === businessId && one.branchId === branchId);

/** The cloud knows of these now. Those that nothing names any more are forgotten. */
export async function keepTold(told: readonly Seat[], waitingGroups: readonly string[]): Promise<void> {
  const isSame = (one: Seat) => told.some(({ id, endedAt }) => id === one.id && endedAt === one.endedAt);
  const isNamed = ({ id }: Seat) => waitingGroups.some((group) => group.includes(id));
  await seats.update((all) =>
    all
      .map((one): Seat => (isSame(one) ? { ...one, isTold: true } : one))
      .filter((one) => isTaken(one) || one.isLeaving || !one.isTold || isNamed(one)),
  );
}

/** The cloud was put back from a copy, and may know none of them. */
export const forgetToldSeats = async (): Promise<void> => {
  await seats.update((all) => all.map(({ isTold: _, ...one }): Seat => one));
};
