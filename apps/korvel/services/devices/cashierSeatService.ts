import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Who works at the till of a branch, on this device. */
export interface CashierSeatLease {
  businessId: string;
  branchId: string;
  userId: string;
  email?: string;
  cashierName: string;
  startedAt: string;
  heartbeatAt: string;
  deviceId: string;
  /** Whose seat it was before. */
  displacedUserId?: string;
  /** "server" when the cloud knows of it. */
  source: 'offline' | 'server';
  sessionId?: string;
  seatId?: string;
}

const active = createJsonStore<CashierSeatLease | null>({
  key: 'korvel.activeCashierSeat.v2',
  defaults: () => null,
  owner: 'till',
});

// Stand-in: the seat is held on this device alone; the cloud hears of it once devices can be paired.
export const cashierSeatService = {
  getActive: (): Promise<CashierSeatLease | null> => active.load(),

  async reserve(session: KorvelSession, cashierName: string): Promise<{ ok: true; lease: CashierSeatLease }> {
    if (session.role !== 'cashier') {
      throw new Error('Only an assigned cashier account can acquire the cashier POS seat.');
    }
    const { businessId, branchId, userId, email } = session;
    const deviceId = await getOrCreateDeviceId();
    const now = new Date().toISOString();
    const leaseAfter = (previous: CashierSeatLease | null): CashierSeatLease => {
      const isSameCashier = previous?.userId === userId;
      return {
        businessId,
        branchId,
        userId,
        email,
        cashierName,
        startedAt: isSameCashier ? previous.startedAt : now,
        heartbeatAt: now,
        deviceId,
        displacedUserId: isSameCashier ? undefined : previous?.userId,
        source: 'offline',
      };
    };
    const lease = await active.update(leaseAfter);
    return { ok: true, lease: lease ?? leaseAfter(null) };
  },
};
