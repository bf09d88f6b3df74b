import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { beginSitting, sittingNow } from '@/apps/korvel/offline/devices/sittings';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Who works at the till of a branch, on this device. */
export interface CashierSeatLease {
  businessId: string;
  branchId: string;
  userId: string;
  email?: string;
  cashierName: string;
  startedAt: string;
  deviceId: string;
  /** Who sat there before. */
  displacedUserId?: string;
  /** Their sitting, as the cloud knows it too: with it the lease ends. */
  sessionId?: string;
  /** The counter that they sell at. */
  seatId: string;
}

const active = createJsonStore<CashierSeatLease | null>({
  key: 'korvel.activeCashierSeat.v2',
  defaults: () => null,
  owner: 'installation',
});

export const cashierSeatService = {
  async getActive(): Promise<CashierSeatLease | null> {
    const lease = await active.load();
    const hasLeft = lease?.sessionId && (await sittingNow(lease.businessId))?.id !== lease.sessionId;
    return hasLeft ? null : lease;
  },

  /**
   * Lets a cashier sit down with a network or without: they can always sell. The cloud hears of their sitting
   * when the device next signs in.
   */
  async reserve(session: KorvelSession, cashierName: string): Promise<{ ok: true; lease: CashierSeatLease }> {
    if (session.role !== 'cashier') {
      throw new Error('Only an assigned cashier account can acquire the cashier POS seat.');
    }
    const { businessId, branchId, userId, email } = session;
    await beginSitting(session);
    const [deviceId, seatId, sitting] = await Promise.all([
      getOrCreateDeviceId(),
      unitOfDevice(branchId),
      sittingNow(businessId),
    ]);
    const leaseAfter = (previous: CashierSeatLease | null): CashierSeatLease => {
      const isSameCashier = previous?.userId === userId;
      return {
        businessId,
        branchId,
        userId,
        email,
        cashierName,
        deviceId,
        seatId,
        startedAt: isSameCashier ? previous.startedAt : (sitting?.beganAt ?? new Date().toISOString()),
        displacedUserId: isSameCashier ? undefined : previous?.userId,
        sessionId: sitting?.id,
      };
    };
    const lease = await active.update(leaseAfter);
    return { ok: true, lease: lease ?? leaseAfter(null) };
  },
};
