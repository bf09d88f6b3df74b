import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { deviceCode } from '@/apps/korvel/offline/devices/installationId';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getDeviceModeSync } from '@/apps/korvel/services/workspace/deviceMode';
import { deviceName } from '@/platform/device/deviceName';
import { posUnitService } from './posUnitService';

/** A waiter's phone belongs to nobody: kitchen and receipts tell it from the others by four letters, or its counter's name. */
export async function orderTakerName(branch: BranchScope): Promise<string> {
  const [id, unit] = await Promise.all([getOrCreateDeviceId(), posUnitService.named(branch)]);
  const code = deviceCode(id);
  // Nobody has named "Chrome · Linux 2", and no cook knows it.
  return unit && !unit.startsWith(deviceName()) ? `Order Taker · ${unit} · ${code}` : `Order Taker ${code}`;
}

/** The name that bills and sales give the device from which they come. */
export const sourceDeviceLabel = async (branch: BranchScope): Promise<string> =>
  getDeviceModeSync() === 'order_taker' ? orderTakerName(branch) : 'Main POS';
