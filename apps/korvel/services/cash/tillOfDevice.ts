import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { cashierSeatService } from '@/apps/korvel/services/devices/cashierSeatService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import type { Opener } from './openShift';

/** The till that this device works as, and who works at it. */
export async function tillOfDevice(
  businessId: string,
  branchId: string,
): Promise<Opener & { posUnitId: string }> {
  const [deviceId, seat, session] = await Promise.all([
    getOrCreateDeviceId(),
    cashierSeatService.getActive().catch(() => null),
    getKorvelSession().catch(() => null),
  ]);
  return {
    businessId,
    branchId,
    posUnitId: seat?.seatId ?? deviceId,
    deviceId,
    userId: session?.userId,
    cashierName: session?.firstName ?? session?.email ?? seat?.cashierName,
  };
}
