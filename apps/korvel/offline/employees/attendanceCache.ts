import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import type { AttendanceRecord } from './records';

export interface AttendanceCache {
  records: AttendanceRecord[];
  version: number;
}

const defaults = (): AttendanceCache => ({ records: [], version: 1 });

const store = createJsonStore<AttendanceCache>({
  key: 'korvel.attendance.v1',
  defaults,
  normalize: (stored) => overDefaults(defaults(), stored),
  withoutBranch: (cache, branch) => ({ ...cache, records: cache.records.filter(notOfBranch(branch)) }),
});

/** Answers the defaults when the device cannot read; an update then fails instead of building on them. */
export const loadAttendanceCache = (): Promise<AttendanceCache> => store.load().catch(defaults);

export const updateAttendanceCache = (
  updater: (current: AttendanceCache) => AttendanceCache,
): Promise<AttendanceCache> => store.update(updater);

export const resetAttendanceCacheAfterDataReset = (): void => store.forget();
