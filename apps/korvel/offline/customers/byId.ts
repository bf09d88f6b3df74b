import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { makeAsWritten } from '@/apps/korvel/offline/store/tableLayouts';

/**
 * Finds records by nothing but their id, which is all that links and sales know, whatever business they
 * belong to.
 */
export function findableById<R extends BusinessRecord>({ name }: RecordTable<R>) {
  declareTable({
    name: `${name}_by_id`,
    async prepare(sql) {
      await makeAsWritten(sql, 'INDEX', `${name}_by_id`, `ON ${name} (id)`);
    },
  });
  return async (id: string, together?: Together): Promise<R | undefined> => {
    const query = `SELECT value FROM ${name} WHERE id = ?`;
    const [row] = await readRows<{ value: string }>(query, [id], together);
    return row && JSON.parse(row.value);
  };
}
