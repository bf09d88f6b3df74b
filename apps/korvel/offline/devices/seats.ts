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

const ended = (all: readonly Seat[]): readonly Seat[] => {
  const endedAt = new Date().toISOString();
  return all.some(isTaken) ? all.map((seat) => (isTaken(seat) ? { ...seat, endedAt } : seat)) : all;
};

/** Whoever sits there already stays; anybody else makes room. */
export async function takeSeat({ businessId, branchId, userId }: Sitter): Promise<void> {
  const sitter = { businessId, branchId, userId };
  await seats.update((all) =>
    all.some((seat) => sitsThere(seat, sitter))
      ? all
      : [...ended(all), { id: newUuid(), ...sitter, beganAt: new Date().toISOString() }],
  );
}

export const leaveSeat = (): Promise<unknown> => seats.update(ended);

/** Of whoever sits here now. */
export const seatNow = async (businessId: string): Promise<Seat | undefined> =>
  (await seats.load()).find((seat) => isTaken(seat) && seat.businessId === businessId);
