import type { LocationVerification } from '@/apps/korvel/offline/attendance/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BranchPlace } from '@/apps/korvel/offline/workspace/types';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { currentPosition, requestPermission } from '@/platform/device/location';
import { fillText } from '@/platform/values/filledText';
import { withinTime } from '@/platform/values/withinTime';
import { type AttendancePolicy, attendancePolicies, RADII } from './attendanceStores';

export interface AttendanceLocation {
  locationVerification?: LocationVerification;
  latitude?: number;
  longitude?: number;
  accuracyMeters?: number;
}

const keyOf = ({ businessId, branchId }: BranchScope) => `${businessId}:${branchId}`;

const normalPolicy = ({
  locationRequired,
  radiusMeters,
}: Partial<AttendancePolicy> = {}): AttendancePolicy => ({
  locationRequired: locationRequired ?? true,
  radiusMeters: RADII.find((radius) => radius === radiusMeters) ?? 100,
});

const EARTH_DIAMETER_M = 12_742_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

function distanceBetweenCoordinatesMeters(from: BranchPlace, to: BranchPlace): number {
  const half = (a: number, b: number) => Math.sin(radians(b - a) / 2) ** 2;
  const across = Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude));
  const a = half(from.latitude, to.latitude) + across * half(from.longitude, to.longitude);
  return EARTH_DIAMETER_M * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
}

/** Somebody stands in front of the till: a position that takes longer is looked at later, by a manager. */
const PATIENCE_MS = 8_000;

async function position() {
  if ((await requestPermission()) !== 'granted') return null;
  const found = await withinTime(currentPosition(), PATIENCE_MS, 'late').catch(() => null);
  return found === 'not_available' ? null : found;
}

/**
 * The place of the branch, as far as anybody has said where it is. What the owner gave with the new business is the first branch's: whoever
 * works in another one would be too far away for ever.
 */
async function placeOf({ businessId, branchId }: BranchScope): Promise<BranchPlace | undefined> {
  const { branchPlaces, defaultBranchId, ...business } = await getBusinessProfile(businessId);
  const ofBranch = branchPlaces?.[branchId];
  const known: Partial<BranchPlace> = ofBranch ?? (branchId === defaultBranchId ? business : {});
  const { latitude = Number.NaN, longitude = Number.NaN } = known;
  return Number.isFinite(latitude) && Number.isFinite(longitude) ? { latitude, longitude } : undefined;
}

export const attendancePolicyService = {
  get: async (branch: BranchScope): Promise<AttendancePolicy> =>
    normalPolicy((await attendancePolicies.load().catch((): Record<string, never> => ({})))[keyOf(branch)]),

  async save(branch: BranchScope, changes: Partial<AttendancePolicy>): Promise<AttendancePolicy> {
    await requireRight('attendance.edit');
    const key = keyOf(branch);
    const stored = await attendancePolicies.update((all) => ({
      ...all,
      [key]: normalPolicy({ ...all[key], ...changes }),
    }));
    return normalPolicy(stored[key]);
  },

  /** Whether it is known where the branch is: without that, every scan waits for somebody to look at it. */
  hasPlace: async (branch: BranchScope): Promise<boolean> => (await placeOf(branch)) !== undefined,

  /** Takes the place where this device is now as the branch's, on all its devices. */
  async setPlace({ businessId, branchId }: BranchScope): Promise<void> {
    await requireRight('store_profile.manage');
    if ((await requestPermission()) !== 'granted') {
      throw new UserActionError('Location permission is required before attendance can be recorded.');
    }
    // Nobody waits in a line for this: indoors a phone takes its time.
    const device = await currentPosition().catch(() => 'not_available' as const);
    if (device === 'not_available') {
      throw new UserActionError('This device could not find out where it is. Try again near a window.');
    }
    const { latitude, longitude } = device;
    const { branchPlaces } = await getBusinessProfile(businessId);
    await saveBusinessProfile({
      businessId,
      branchPlaces: { ...branchPlaces, [branchId]: { latitude, longitude } },
    });
  },

  /** Fails where the device is too far away. What it cannot find out is marked for whoever reviews the hours. */
  async validateLocation(branch: BranchScope): Promise<AttendanceLocation> {
    const { locationRequired, radiusMeters } = await attendancePolicyService.get(branch);
    if (!locationRequired) return {};
    const place = await placeOf(branch);
    if (!place) return { locationVerification: 'review_required' };
    const device = await position().catch(() => null);
    if (!device) return { locationVerification: 'unavailable' };
    const accuracyMeters = Math.max(0, device.accuracy ?? 0);
    const distance = distanceBetweenCoordinatesMeters(device, place);
    if (distance - accuracyMeters > radiusMeters) {
      throw new UserActionError(
        fillText(
          'Attendance is allowed within {radius} m of the branch. This device is about {distance} m away.',
          {
            radius: radiusMeters,
            distance: Math.round(distance),
          },
        ),
      );
    }
    return {
      locationVerification: 'verified',
      latitude: device.latitude,
      longitude: device.longitude,
      accuracyMeters,
    };
  },
};
