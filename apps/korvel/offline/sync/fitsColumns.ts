import type { BusinessRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';

/** Whoever writes past the app may leave out what a column needs: that record must not keep the others away. */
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
