import type { BusinessVerticalId, DeviceMode, SeatDeviceMode } from '@/apps/korvel/offline/workspace/records';

export type { DeviceMode, SeatDeviceMode } from '@/apps/korvel/offline/workspace/records';

const SEAT_MODES: readonly DeviceMode[] = [
  'order_taker',
  'kitchen_display',
  'customer_queue_display',
  'rider',
];

/** A device that is paired to one seat: its session, not the device's selection, says where it works. */
export function isSeatDeviceMode(mode: DeviceMode): mode is SeatDeviceMode {
  return SEAT_MODES.includes(mode);
}

export function normalizeDeviceMode(value: string | null | undefined): DeviceMode {
  return value === 'companion' || SEAT_MODES.includes(value as DeviceMode) ? (value as DeviceMode) : 'auto';
}

export async function getDeviceMode(): Promise<DeviceMode> {
  return 'auto';
}

export function getDeviceModeSync(): DeviceMode {
  return 'auto';
}

export function isCompanionDeviceSync(): boolean {
  return getDeviceModeSync() === 'companion';
}

export async function setDeviceMode(_mode: DeviceMode): Promise<void> {}

export function subscribeDeviceMode(_listener: (mode: DeviceMode) => void): () => void {
  return () => {};
}

export function getDedicatedBusinessModule(): BusinessVerticalId | undefined {
  return undefined;
}

export function getDedicatedDeviceRole(): 'order_taker' | undefined {
  return undefined;
}

export function getBusinessModuleApplicationId(): string {
  return '';
}

export function getBusinessModuleNativeVersion(): { versionName?: string; versionCode?: number } {
  return {};
}

export async function applyBusinessModuleLauncherBrand(_verticalId: BusinessVerticalId): Promise<void> {}
