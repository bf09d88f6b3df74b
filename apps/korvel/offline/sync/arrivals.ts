import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';

// Which of the device's own changes have reached the cloud lately. An answer that was on its way meanwhile tells of these
// records as they were before, also to another tab than the one that sent them.

declareTable({
  name: 'arrivals',
  async prepare(sql) {
    // A row for each upload: thousands of sales go up in one go.
    await sql.run(`CREATE TABLE IF NOT EXISTS arrivals (
      place INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT NOT NULL, business_id TEXT NOT NULL, ids TEXT NOT NULL,
      noted_at INTEGER NOT NULL)`);
  },
});

/** The time for which arrivals are kept: no answer takes longer. */
const KEPT_MS = 2 * 60_000;
let cleanedAt = 0;

export async function noteArrivals(
  kind: string,
  businessId: string,
  ids: readonly string[],
  { sql }: Together,
): Promise<void> {
  const now = Date.now();
  if (Math.abs(now - cleanedAt) > KEPT_MS) {
    cleanedAt = now;
    // Times from the future were noted before the clock was set right.
    await sql.run('DELETE FROM arrivals WHERE noted_at < ? OR noted_at > ?', [now - KEPT_MS, now]);
  }
  await sql.run('INSERT INTO arrivals (kind, business_id, ids, noted_at) VALUES (?, ?, ?, ?)', [
    kind,
    businessId,
    JSON.stringify(ids),
    now,
  ]);
}

/** Answers the last arrival, to be read before the cloud is asked. */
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
  if (ids.length === 0) return false;
  const uploads = await readRows<{ ids: string }>(
    'SELECT ids FROM arrivals WHERE place > ? AND kind = ? AND business_id = ?',
    [place, kind, businessId],
    together,
  );
  const arrived = new Set(uploads.flatMap((upload) => JSON.parse(upload.ids) as string[]));
  return ids.some((id) => arrived.has(id));
}
