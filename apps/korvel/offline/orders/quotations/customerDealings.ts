import { declareTable, readRows } from '@/apps/korvel/offline/store/businessFile';
import { isMade } from '@/apps/korvel/offline/store/madeNames';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { noteOfUnfilled, withoutFilling } from '@/apps/korvel/offline/store/unfilledColumns';
import type { SqlValue } from '@/platform/storage/sqlite';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import type { AccountDetails, DeedDetails } from './dealings';

// The account of each customer, and who did what with it, newest first. The file itself keeps both in step with the orders and
// papers that say so, whoever writes those: the account of a customer with 5,000 quotations opens like any other.

const COLUMNS = [
  ...['customer_id', 'matter', 'place', 'id', 'type', 'status', 'until', 'number', 'centavos'],
  ...['number_form', 'model_form', 'serial_form', 'more'],
];
const KEY = ['customer_id', 'matter', 'place', 'id'];

const read = (...columns: string[]) =>
  columns.map((column) => `part.value ->> ${COLUMNS.indexOf(column)}`).join();

/** The dealings in one row, or in each of the rows that are `known`. */
const partsOf = (row: string) => `FROM ${row === 'known' ? 'known, ' : ''}json_each(${row}.dealings) part`;

const list = (row: string) => `
  INSERT OR REPLACE INTO customer_dealings SELECT ${row}.business_id, ${row}.branch_id, ${read(...COLUMNS)}
  ${partsOf(row)} WHERE true;`;

const count = (row: string, sign: '' | '-') => `
  INSERT INTO customer_sums SELECT ${row}.business_id, ${row}.branch_id, ${read('customer_id', 'type')},
    ${sign}count(*), ${sign}total(${read('centavos')}) ${partsOf(row)} WHERE ${read('matter')} = 'account' GROUP BY 1, 2, 3, 4
  ON CONFLICT DO UPDATE SET count = count + excluded.count, centavos = centavos + excluded.centavos;`;

const add = list('NEW') + count('NEW', '');

const remove = `
  DELETE FROM customer_dealings WHERE business_id = OLD.business_id AND branch_id = OLD.branch_id
    AND (${KEY.join()}) IN (SELECT ${read(...KEY)} FROM json_each(OLD.dealings) part); ${count('OLD', '-')}`;

/** Has a table's column `dealings` listed: beside that table, so that none of its rows is older than the list. */
export const listDealingsOf = (name: string) =>
  declareTable({
    name: `dealings of ${name}`,
    async prepare(sql) {
      if (await isMade(sql, `${name}_dealt`)) return;
      // After an update most rows are filled in later, and then come here by themselves.
      const isLater = await sql.first('SELECT 1 FROM layouts WHERE name = ?', [noteOfUnfilled(name)]);
      const known = [list('known'), count('known', '')].map((work) =>
        work.replace('FROM known', `FROM ${name} known`),
      );
      await withoutFilling(sql).script(
        [
          `CREATE TABLE IF NOT EXISTS customer_dealings (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
            ${COLUMNS.join()}, PRIMARY KEY (business_id, branch_id, ${KEY.join()})) WITHOUT ROWID;`,
          `CREATE TABLE IF NOT EXISTS customer_sums (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
            customer_id TEXT NOT NULL, type TEXT NOT NULL, count INTEGER NOT NULL, centavos INTEGER NOT NULL,
            PRIMARY KEY (business_id, branch_id, customer_id, type)) WITHOUT ROWID;`,
          ...(isLater ? [] : known),
          `CREATE TRIGGER ${name}_dealt AFTER INSERT ON ${name} WHEN NEW.dealings IS NOT NULL BEGIN ${add} END;`,
          `CREATE TRIGGER ${name}_dealt_again AFTER UPDATE OF dealings ON ${name}
             WHEN OLD.dealings IS NOT NEW.dealings BEGIN ${remove} ${add} END;`,
          `CREATE TRIGGER ${name}_undealt AFTER DELETE ON ${name} WHEN OLD.dealings IS NOT NULL BEGIN ${remove} END;`,
        ].join('\n'),
      );
    },
  });

interface Listed<More> {
  id: string;
  type: string;
  place: string;
  number: string;
  status: string | null;
  centavos: number | null;
  more: More;
}

interface Matters {
  account: AccountDetails;
  deed: DeedDetails;
}

export interface DealingQuery extends BranchScope {
  customerId: string;
  type?: string;
  status?: string;
  /** Parts of them, in the form of a search. */
  number?: string;
  model?: string;
  serial?: string;
  /** "YYYY-MM-DD" */
  repaired?: string;
  from?: string;
  until?: string;
}

/**
 * A quotation runs out, and a debt becomes late, without anybody's doing. Of one that was paid in part it is
 * said that it was.
 */
const statusOn = (day: string) =>
  `CASE WHEN until < '${day}' AND status <> 'partially_paid' THEN iif(type = 'quotation', 'expired', 'overdue') ELSE status END`;

function conditionOf(matter: keyof Matters, query: DealingQuery) {
  const { businessId, branchId, customerId, type, status } = query;
  const { number, model, serial, repaired, from, until } = query;
  const today = philippineBusinessDate();
  const conditions: ReadonlyArray<readonly [sql: string, value: string | undefined]> = [
    ['business_id = ?', businessId],
    ['branch_id = ?', branchId],
    ['customer_id = ?', customerId],
    ['matter = ?', matter],
    ['type = ?', type],
    // Whoever has paid a part is late with the rest.
    status === 'overdue' ? ["type <> 'quotation' AND until < ?", today] : [`${statusOn(today)} = ?`, status],
    ['instr(number_form, ?) > 0', number],
    ['instr(model_form, ?) > 0', model],
    ['instr(serial_form, ?) > 0', serial],
    ["more ->> 'repairDate' = ?", repaired],
    ['place >= ?', from],
    ['place <= ?', until && `${until}~`],
  ];
  const given = conditions.flatMap(([sql, value]) => (value ? [{ sql, value }] : []));
  return { where: given.map(({ sql }) => sql).join(' AND '), params: given.map(({ value }) => value) };
}

/** Newest first. */
export async function pageOfDealings<Matter extends keyof Matters>(
  matter: Matter,
  query: DealingQuery,
  { after, limit }: { after?: string | null; limit: number },
): Promise<{ records: Array<Listed<Matters[Matter]>>; next: string | null }> {
  const { where, params } = conditionOf(matter, query);
  const place: SqlValue[] = after ? JSON.parse(after) : [];
  const found = await readRows<Omit<Listed<Matters[Matter]>, 'more'> & { more: string }>(
    `SELECT id, type, place, number, ${statusOn(philippineBusinessDate())} AS status, centavos, more
     FROM customer_dealings WHERE ${where} ${after ? 'AND (place, id) < (?, ?)' : ''}
     ORDER BY place DESC, id DESC LIMIT ?`,
    [...params, ...place, limit + 1],
  );
  const records = found.slice(0, limit).map((row) => ({ ...row, more: JSON.parse(row.more) }));
  const last = found.length > limit ? records.at(-1) : undefined;
  return { records, next: last ? JSON.stringify([last.place, last.id]) : null };
}

export async function countDealings(query: DealingQuery): Promise<number> {
  const { where, params } = conditionOf('account', query);
  const [row] = await readRows<{ count: number }>(
    `SELECT count(*) AS count FROM customer_dealings WHERE ${where}`,
    params,
  );
  return row?.count ?? 0;
}

/** How much of each type stands on a customer's account. */
export async function sumsOfCustomer({ businessId, branchId }: BranchScope, customerId: string) {
  const rows = await readRows<{ type: string; count: number; centavos: number }>(
    'SELECT type, count, centavos FROM customer_sums WHERE business_id = ? AND branch_id = ? AND customer_id = ?',
    [businessId, branchId, customerId],
  );
  return new Map(rows.map(({ type, ...sums }) => [type, sums]));
}

/** The orders whose account with a customer has changed since a day began. */
export async function dealtSince(
  { businessId, branchId }: BranchScope,
  customerId: string,
  day: string,
): Promise<string[]> {
  const rows = await readRows<{ id: string }>(
    `SELECT DISTINCT more ->> 'sourceId' AS id FROM customer_dealings
     WHERE business_id = ?1 AND branch_id = ?2 AND customer_id = ?3
       AND ((matter = 'account' AND place >= ?4) OR (matter IN ('deed', 'turn') AND place >= ?5))`,
    [businessId, branchId, customerId, day, startOfBusinessDay(day)],
  );
  return rows.map(({ id }) => id);
}
