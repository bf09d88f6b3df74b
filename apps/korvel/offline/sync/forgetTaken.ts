import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import { forgetSettled } from './sentCopies';

/**
 * Removes what the cloud has as well, with the copies that went up. What was changed here and waits for the cloud is the user's
 * own word, and stays.
 */
export const forgetTaken = (kind: RecordTable<BusinessRecord>, businessId: string): Promise<void> =>
  writeTogether(async (together) => {
    const { changes } = await together.sql.run(
      `DELETE FROM ${kind.name} WHERE business_id = ?
         AND id NOT IN (SELECT id FROM waiting WHERE queue = ? AND business_id = ?)`,
      [businessId, kind.name, businessId],
    );
    await forgetSettled(kind.name, businessId, together);
    if (changes > 0) kind.sync.announce(together);
  });
