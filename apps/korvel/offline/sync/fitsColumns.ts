import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';

/**
 * Whether a record of the cloud has what its columns need. Somebody who writes there past the app may leave
 * something out: that record must not keep the others away.
 */
export function fitsColumns(
  { options: { columns = {} } }: RecordTable<BusinessRecord>,
  record: BusinessRecord,
): boolean {
  try {
    return Object.values(columns).every((column) => typeof (column(record) ?? '') !== 'object');
  } catch {
    return false;
  }
}
