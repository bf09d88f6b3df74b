import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';

const BATCH = 2000;

/** Stores records as if they had come from the cloud. */
export async function storeRecords<R extends BusinessRecord>(
  table: RecordTable<R>,
  count: number,
  make: (index: number) => R,
) {
  for (let from = 0; from < count; from += BATCH) {
    const records = Array.from({ length: Math.min(BATCH, count - from) }, (_, index) => make(from + index));
    await writeTogether((together) =>
      table.sync.write(
        records.map((record) => ({ record, base: null })),
        together,
      ),
    );
  }
}
