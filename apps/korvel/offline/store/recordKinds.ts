import type { BusinessRecord } from './businessRecord';
import type { Access, CloudRow, CloudTable, KindOptions } from './kindOptions';
import type { Naming } from './recordFields';
import { createRecordTable, type RecordTable } from './recordTable';

const kinds = new Map<string, RecordTable<BusinessRecord>>();

/** Every kind of record that a loaded module has declared. */
export const recordKinds = (): ReadonlyArray<RecordTable<BusinessRecord>> => [...kinds.values()];

type Declaration<R extends BusinessRecord> = KindOptions<R> & ({ access: Access } | { cloud?: undefined });

/**
 * Declares a kind of record, once: that it is stored, found, uploaded, pulled, merged, copied into backups, reset with
 * its branch and announced to screens follows from here. In a file of `offline` called `…Records.ts` it is found by itself.
 * Fields of other records can link to those that have a `naming`.
 */
export function declareRecords<R extends BusinessRecord>(
  options: Declaration<R> & { naming: Naming<R> },
): RecordTable<R> & Naming<R>;
export function declareRecords<R extends BusinessRecord>(options: Declaration<R>): RecordTable<R>;
export function declareRecords<R extends BusinessRecord>({
  naming,
  ...options
}: Declaration<R> & { naming?: Naming<R> }): RecordTable<R> {
  const table = Object.assign(createRecordTable(options), naming);
  kinds.set(options.name, table as unknown as RecordTable<BusinessRecord>);
  return table;
}

const fieldOf = (column: string) => column.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** Declares a table whose columns are the record's fields, written in the way of each side. */
export function sameFields<R extends BusinessRecord>(columns: readonly string[]) {
  const withFields = (names: readonly string[]) => names.map((column) => [column, fieldOf(column)] as const);
  const written = withFields(['branch_id', 'updated_at', ...columns]);
  const all = [...withFields(['id', 'business_id']), ...written];
  return {
    toRow: (record: R): CloudRow =>
      Object.fromEntries(written.map(([column, field]) => [column, record[field as keyof R] ?? null])),
    fromRow: (row: CloudRow): R =>
      Object.fromEntries(all.map(([column, field]) => [field, row[column] ?? undefined])) as unknown as R,
  };
}

/**
 * Declares a table that keeps the whole record in one column, `record`; the cloud merges what two devices
 * changed in it.
 */
export function wholeRecord<R extends BusinessRecord>(
  place: Pick<CloudTable<R>, 'table' | 'order'>,
): CloudTable<R> {
  return {
    ...place,
    isWhole: true,
    toRow: ({ id: _id, businessId: _business, branchId, updatedAt, ...record }: R): CloudRow => ({
      branch_id: branchId ?? null,
      updated_at: updatedAt,
      record,
    }),
    fromRow: (row) =>
      ({
        ...(row.record as object),
        id: row.id,
        businessId: row.business_id,
        ...(row.branch_id ? { branchId: row.branch_id } : {}),
        updatedAt: row.updated_at,
      }) as R,
  };
}
