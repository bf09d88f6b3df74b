import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

export const RADII = [100, 500, 1000] as const;

/** How near to the business a device has to be that takes a scanned ID. */
export interface AttendancePolicy {
  locationRequired: boolean;
  radiusMeters: (typeof RADII)[number];
}

export const attendancePolicies = createJsonStore<Record<string, Partial<AttendancePolicy>>>({
  key: 'korvel.attendance.policies.v1',
  defaults: () => ({}),
});
