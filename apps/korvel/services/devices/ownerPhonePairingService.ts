import type { KorvelSession } from '@/apps/korvel/offline/session/records';

/** Whether this device is the one on which the owner works. */
export interface OwnerDeviceLease {
  active: boolean;
  /** "transferred_out" when the owner moved to another device. */
  state?: string;
  transferRequestId?: string;
  activeDeviceName?: string;
}

// Stand-in: the cloud says which device is the owner's once phones can be paired. Until then no device is
// ever told that it is not, and none can take the owner over.
export const ownerPhonePairingService = {
  async validate(_session: KorvelSession): Promise<OwnerDeviceLease> {
    return { active: true };
  },
  async takeover(_session: KorvelSession): Promise<OwnerDeviceLease> {
    throw new Error('Owner access cannot be moved from this device yet.');
  },
};
