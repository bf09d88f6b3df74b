import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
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
  beganAt: string;
  endedAt?: string;
}

const seats = createJsonStore<readonly Seat[]>({
  key: 'korvel.seats.v1',
  defaults: () => [],
  deviceOnly: true,
});

const isTaken = ({ endedAt }: Seat) => endedAt === undefined;

type Sitter = Pick<Seat, 'businessId' | 'branchId' | 'userId'>;

const sitsThere = (seat: Seat, { businessId, branchId, userId }: Sitter) =>
  isTaken(seat) && seat.businessId === businessId && seat.branchId === branchId && seat.userId === userId;

type Leaving = (seat: Seat) => Promise<unknown>;
const leavings = new Set<Leaving>();

/** For what has to be done before anybody else sits here. */
export function onSeatLeft(leaving: Leaving): void {
  leavings.add(leaving);
}

const ended = (all: readonly Seat[]): readonly Seat[] => {
  const endedAt = new Date().toISOString();
  return all.some(isTaken) ? all.map((seat) => (isTaken(seat) ? { ...seat, endedAt } : seat)) : all;
};

async function seat(next: Sitter | undefined): Promise<void> {
  let left: readonly Seat[] = [];
  await seats.update((all) => {
    // Whoever goes on in another branch has not left the device.
    left = all.filter((seat) => isTaken(seat) && seat.userId !== next?.userId);
    if (!next) return ended(all);
    if (all.some((seat) => sitsThere(seat, next))) return all;
    return [...ended(all), { ...next, id: newUuid(), beganAt: new Date().toISOString() }];
  });
  for (const one of left) await Promise.allSettled([...leavings].map((leaving) => leaving(one)));
}

/** Whoever sits here already stays; anybody else makes room. */
export const takeSeat = ({ businessId, branchId, userId }: Sitter): Promise<void> =>
  seat({ businessId, branchId, userId });

export const leaveSeat = (): Promise<void> => seat(undefined);

/** Of whoever sits here now. */
export const seatNow = async (businessId: string): Promise<Seat | undefined> =>
  (await seats.load()).find((seat) => isTaken(seat) && seat.businessId === businessId);
