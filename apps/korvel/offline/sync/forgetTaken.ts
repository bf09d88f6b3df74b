import { readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { forgetSettled } from './sentCopies';

/**
 * Removes what the cloud has as well, with the copies that went up. What was changed here and waits for the cloud is the user's
 * own word, and stays.
 */
export async function forgetTaken(kind: RecordTable<BusinessRecord>, businessId: string): Promise<void> {
  const settled = `business_id = ? AND id NOT IN (SELECT id FROM waiting WHERE queue = ? AND business_id = ?)`;
  const params = [businessId, kind.name, businessId];
  const { forgetBeside } = kind.options;
  if (forgetBeside) {
    const rows = await readRows<{ value: string }>(`SELECT value FROM ${kind.name} WHERE ${settled}`, params);
    // First: a record without its file fetches it again, and a file without its record would stay for good.
    for (const { value } of rows) await forgetBeside(JSON.parse(value));
  }
  await writeTogether(async (together) => {
    const { changes } = await together.sql.run(`DELETE FROM ${kind.name} WHERE ${settled}`, params);
    await forgetSettled(kind.name, businessId, together);
    await kind.options.cloud?.afterForgetting?.(businessId, together);
    if (changes > 0) kind.sync.announce(together);
  });
}
