import { declareTable } from '@/apps/korvel/offline/store/businessFile';
import { isMade } from '@/apps/korvel/offline/store/madeNames';
import type { SqlExecutor } from '@/platform/storage/sqlite';

export interface SumsOptions {
  name: string;
  /** Whose lines are added up: a kind of record with the columns `account`, `delta` and `created_at`. */
  entries: string;
  /** Few accounts have such a sum, and people look for them: they are found without a look at the others. */
  found: 'sum <> 0' | 'sum < 0';
}

/**
 * Keeps the sums of what people owe or have collected. No record holds them, so that no two devices can
 * disagree: each is the sum of all lines. The file itself keeps the sums in step, whoever writes the lines,
 * and each costs one look.
 */
export function declareSums({ name, entries, found }: SumsOptions): void {
  const add = (row: string, sign: '' | '-') => `
    INSERT INTO ${name} (business_id, branch_id, account, sum, lines, last_at)
    VALUES (${row}.business_id, ${row}.branch_id, ${row}.account, ${sign}${row}.delta, ${sign}1, ${row}.created_at)
    ON CONFLICT (business_id, account) DO UPDATE SET sum = sum + excluded.sum, lines = lines + excluded.lines,
      last_at = max(last_at, excluded.last_at);`;
  const forget = `DELETE FROM ${name} WHERE business_id = OLD.business_id AND account = OLD.account AND lines = 0;`;
  const triggers = {
    INSERT: ['', add('NEW', '')],
    // Most updates only note that the line is in the cloud.
    UPDATE: [
      'WHEN (OLD.account, OLD.delta) IS NOT (NEW.account, NEW.delta)',
      add('OLD', '-') + add('NEW', '') + forget,
    ],
    DELETE: ['', add('OLD', '-') + forget],
  };
  const index = `${name}_found`;
  async function prepareSums(sql: SqlExecutor) {
    await sql.run(`CREATE TABLE ${name} (business_id TEXT NOT NULL, branch_id TEXT NOT NULL, account TEXT NOT NULL,
        sum INTEGER NOT NULL, lines INTEGER NOT NULL, last_at TEXT NOT NULL, PRIMARY KEY (business_id, account)) WITHOUT ROWID`);
    for (const [event, [condition, work]] of Object.entries(triggers)) {
      const trigger = `${name}_after_${event.toLowerCase()}`;
      await sql.run(`CREATE TRIGGER ${trigger} AFTER ${event} ON ${entries} ${condition} BEGIN ${work} END`);
    }
    await sql.run(`INSERT INTO ${name} SELECT business_id, branch_id, account, sum(delta), count(*), max(created_at)
        FROM ${entries} GROUP BY business_id, account`);
  }
  declareTable({
    name,
    async prepare(sql) {
      if (await isMade(sql, index)) return;
      if (!(await isMade(sql, name))) await prepareSums(sql);
      await sql.run(`CREATE INDEX ${index} ON ${name} (business_id, sum) WHERE ${found}`);
    },
  });
}
