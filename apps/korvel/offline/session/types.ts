import type { BusinessVerticalId, DeviceMode, SeatDeviceMode } from '@/apps/korvel/offline/workspace/types';
import type { KorvelRole } from './roles';

/** Whose rights narrow a role's where a till speaks for whoever works there: what a PIN opens, or what the device is for. */
export type SeatLimit = 'quick_pin' | SeatDeviceMode;

/** Who works on this device, and where. */
export interface KorvelSession {
  userId: string;
  email?: string;
  firstName?: string;
  businessId: string;
  branchId: string;
  role: KorvelRole;
  businessVertical?: BusinessVerticalId;
  businessName?: string;
  branchName?: string;
  /** Absent for whoever logged in with their own account. */
  atMost?: SeatLimit;
}

/** The stored proof of a sign-in: with it the app opens without a network until it expires. */
export interface VerifiedSessionRecord extends KorvelSession {
  /** Set on a device that is paired to one seat. */
  pairedDeviceMode?: DeviceMode;
  verifiedAt: string;
  expiresAt: string;
}
