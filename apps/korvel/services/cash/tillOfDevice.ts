import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import type { Opener } from './openShift';

/** The till that this device works as, and who works at it. */
export async function tillOfDevice(
  businessId: string,
  branchId: string,
): Promise<Opener & { posUnitId: string }> {
  const [deviceId, posUnitId, session] = await Promise.all([
    getOrCreateDeviceId(),
    unitOfDevice(branchId),
    getKorvelSession().catch(() => null),
  ]);
  return {
    businessId,
    branchId,
    posUnitId,
    deviceId,
    userId: session?.userId,
    cashierName: session?.firstName ?? session?.email,
  };
}
