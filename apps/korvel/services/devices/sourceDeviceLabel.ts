import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { deviceCode } from '@/apps/korvel/offline/devices/installationId';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getDeviceModeSync } from '@/apps/korvel/services/workspace/deviceMode';
import { posUnitService } from './posUnitService';

/** A waiter's phone belongs to nobody: kitchen and receipts tell it from the others by four letters, or its counter's name. */
export async function orderTakerName(branch: BranchScope): Promise<string> {
  const [id, unit] = await Promise.all([getOrCreateDeviceId(), posUnitService.named(branch)]);
  const code = deviceCode(id);
  return unit ? `Order Taker · ${unit} · ${code}` : `Order Taker ${code}`;
}

/** What bills and sales say of the device that they come from. */
export const sourceDeviceLabel = async (branch: BranchScope): Promise<string> =>
  getDeviceModeSync() === 'order_taker' ? orderTakerName(branch) : 'Main POS';
