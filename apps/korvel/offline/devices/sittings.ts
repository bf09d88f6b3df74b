import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { businessOfPractice } from '@/apps/korvel/offline/workspace/isPractice';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { newUuid } from '@/platform/values/newUuid';

/**
 * Somebody at this device, from when they sit down until they leave. What they enter names their sitting: it may go up days later,
 * while somebody else sits there.
 */
export interface Sitting {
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
  /** The cloud has checked their PIN: it need not be sent again once somebody else sits here. */
  isProved?: true;
}

const sittings = createJsonStore<readonly Sitting[]>({
  key: 'korvel.sittings.v1',
  defaults: () => [],
  owner: 'installation',
});

const goesOn = ({ endedAt }: Sitting) => endedAt === undefined;

type Sitter = Pick<
  Sitting,
  'businessId' | 'branchId' | 'userId' | 'employeeId' | 'role' | 'businessVertical'
>;

const sitsThere = (
  sitting: Sitting,
  { businessId, branchId, userId, employeeId = sitting.employeeId }: Sitter,
) =>
  goesOn(sitting) &&
  sitting.businessId === businessId &&
  sitting.branchId === branchId &&
  sitting.userId === userId &&
  sitting.employeeId === employeeId;

/** Ends all sittings that go on. Somebody who goes on in another branch has not left the device. */
const ended = (all: readonly Sitting[], next?: Sitter): readonly Sitting[] => {
  const endedAt = new Date().toISOString();
  const end = ({ isTold: _, key: __, ...sitting }: Sitting): Sitting => ({
    ...sitting,
    endedAt,
    ...(sitting.userId !== next?.userId && { isLeaving: true }),
  });
  return all.some(goesOn) ? all.map((sitting) => (goesOn(sitting) ? end(sitting) : sitting)) : all;
};

type Leaving = (sitting: Sitting) => Promise<unknown>;
const leavings = new Set<Leaving>();
let areAllKnown = false;

/** Adds something that has to be done before anybody else sits here. */
export function onSittingEnded(leaving: Leaving): void {
  leavings.add(leaving);
}

const hasLeft = ({ isLeaving }: Sitting) => isLeaving === true;

async function carryOutLeavings(): Promise<void> {
  const all = await sittings.load();
  const left = all.filter(hasLeft);
  if (left.length === 0) return;
  const done = new Set<string>();
  for (const one of left) {
    const isBack = all.some((other) => goesOn(other) && other.userId === one.userId);
    const results = isBack ? [] : await Promise.allSettled([...leavings].map((leaving) => leaving(one)));
    if (results.every(({ status }) => status === 'fulfilled')) done.add(one.id);
  }
  if (!areAllKnown) return;
  const tidied = ({ isLeaving: _, ...one }: Sitting): Sitting => one;
  await sittings.update((now) => now.map((one) => (done.has(one.id) ? tidied(one) : one)));
}

/** Somebody has left, and their wages, say, still lie here. */
export const isSomebodyLeaving = async (): Promise<boolean> => (await sittings.load()).some(hasLeft);

/** Once all that has to be done is known: also for whoever left while the app ended, or before it had loaded this. */
export function finishLeavings(): Promise<void> {
  areAllKnown = true;
  return carryOutLeavings();
}

/**
 * Answers which employee sits here, for somebody who goes on in another branch or comes back from practising:
 * the same PIN lets them in.
 */
const employeeWhoGoesOn = (all: readonly Sitting[], { userId, businessId }: Sitter): string | undefined =>
  all.find(
    (one) =>
      goesOn(one) &&
      one.userId === userId &&
      businessOfPractice(one.businessId) === businessOfPractice(businessId),
  )?.employeeId;

async function changeSitter(next: Sitter | undefined): Promise<void> {
  await sittings.update((all) => {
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

/** Notes that somebody sits down at this device. If they sit here already they stay; anybody else's sitting ends. */
export const beginSitting = (sitter: Sitter): Promise<void> => {
  const { businessId, branchId, userId, employeeId, role, businessVertical } = sitter;
  return changeSitter({ businessId, branchId, userId, employeeId, role, businessVertical });
};

export const endSitting = (): Promise<void> => changeSitter(undefined);

/** The cloud has given them a user id of its own: what they entered before is theirs. */
export async function renameSitter(before: string, userId: string): Promise<void> {
  await sittings.update((all) =>
    all.some((one) => one.userId === before)
      ? all.map((one) => (one.userId === before ? { ...one, userId } : one))
      : all,
  );
}

/**
 * The branches in which somebody has sat at this device, as long as that is remembered, the latest at the
 * end.
 */
export const branchesOfSittings = async (businessId: string): Promise<string[]> =>
  (await sittings.load()).flatMap((one) => (one.businessId === businessId ? [one.branchId] : []));

/** The sitting of whoever sits here now. */
export const sittingNow = async (businessId: string): Promise<Sitting | undefined> =>
  (await sittings.load()).find((one) => goesOn(one) && one.businessId === businessId);

/** Whether something may wait that others have entered. */
export const hasEarlierSittings = async (): Promise<boolean> => (await sittings.load()).length > 1;

/**
 * The sittings of a branch, the oldest first. The cloud has to hear of a sitting before it takes what was entered
 * in it.
 */
export const sittingsAt = async ({ businessId, branchId }: BranchScope): Promise<Sitting[]> =>
  (await sittings.load()).filter((one) => one.businessId === businessId && one.branchId === branchId);

/**
 * The cloud knows of these now, and has checked the PIN of whoever sits here (`isProved`). Those that nothing names any more are
 * forgotten.
 */
export async function keepTold(
  told: readonly Sitting[],
  waitingGroups: readonly string[],
  isProved = false,
): Promise<void> {
  const isSame = (one: Sitting) => told.some(({ id, endedAt }) => id === one.id && endedAt === one.endedAt);
  const isNamed = ({ id }: Sitting) => waitingGroups.some((group) => group.includes(id));
  await sittings.update((all) =>
    all
      .map((one): Sitting => {
        if (!isSame(one)) return one;
        return { ...one, isTold: true, isProved: one.isProved ?? ((isProved && goesOn(one)) || undefined) };
      })
      .filter((one) => goesOn(one) || one.isLeaving || !one.isTold || isNamed(one)),
  );
}

/** The cloud was put back from a copy, and may know none of them. */
export const forgetToldSittings = async (): Promise<void> => {
  await sittings.update((all) => all.map(({ isTold: _, isProved: __, ...one }): Sitting => one));
};
