import type { SqlExecutor } from '@/platform/storage/sqlite';
import { writeTogether } from './businessFile';
import { queuedTimes, removeWaiting } from './waitingRows';

test('what a month without a network has queued is not read to settle a few uploads', async () => {
  const plans: string[] = [];
  const uploads = Array.from({ length: 250 }, (_, index) => ({ businessId: 'b1', id: `tx-${index}` }));
  await writeTogether(async (together) => {
    const explain = async (query: string, params?: Parameters<SqlExecutor['run']>[1]) => {
      const steps = await together.sql.all<{ detail: string }>(`EXPLAIN QUERY PLAN ${query}`, params);
      plans.push(steps[0]?.detail ?? '');
      return { changes: 0 };
    };
    const sql: SqlExecutor = {
      ...together.sql,
      run: explain,
      all: async (query, params) => {
        await explain(query, params);
        return [];
      },
    };
    await queuedTimes('sales', uploads, { ...together, sql });
    await removeWaiting('sales', uploads, { ...together, sql });
  });
  expect(plans).toEqual(Array(2).fill(expect.stringContaining('(queue=? AND business_id=? AND id=?)')));
});
