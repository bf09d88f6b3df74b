import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';

// Which of the device's own changes have reached the cloud lately. An answer that was on its way meanwhile tells of these
// records as they were before, also to another tab than the one that sent them.

declareTable({
  name: 'arrivals',
  async prepare(sql) {
    await sql.run(`CREATE TABLE IF NOT EXISTS arrivals (
      place INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT NOT NULL, business_id TEXT NOT NULL, id TEXT NOT NULL,
      noted_at INTEGER NOT NULL, UNIQUE (kind, business_id, id))`);
  },
});

/** No answer takes longer. */
const KEPT_MS = 2 * 60_000;
const IDS_OF_A_STATEMENT = 100;

export async function noteArrivals(
  kind: string,
  businessId: string,
  ids: readonly string[],
  { sql }: Together,
): Promise<void> {
  const now = Date.now();
  // Those from ahead were noted before the clock was set right.
  await sql.run('DELETE FROM arrivals WHERE noted_at < ? OR noted_at > ?', [now - KEPT_MS, now]);
  for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
    await sql.run(
      `INSERT OR REPLACE INTO arrivals (kind, business_id, id, noted_at)
       VALUES ${slice.map(() => `(${placeholders(4)})`).join(', ')}`,
      slice.flatMap((id) => [kind, businessId, id, now]),
    );
  }
}

/** To be read before the cloud is asked. */
export async function lastArrival(): Promise<number> {
  const [found] = await readRows<{ place: number | null }>('SELECT max(place) AS place FROM arrivals', []);
  return found?.place ?? 0;
}

export async function hasArrivedSince(
  place: number,
  kind: string,
  businessId: string,
  ids: readonly string[],
  together: Together,
): Promise<boolean> {
  for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
    const found = await readRows(
      `SELECT 1 FROM arrivals WHERE kind = ? AND business_id = ? AND id IN (${placeholders(slice.length)})
         AND place > ? LIMIT 1`,
      [kind, businessId, ...slice, place],
      together,
    );
    if (found.length > 0) return true;
  }
  return false;
}
