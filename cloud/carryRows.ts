import type { PGlite } from '@electric-sql/pglite';

interface Table {
  name: string;
  columns: string[];
}

/** Not what waits for sockets: those that are open now have heard nothing of this database yet. */
const TABLES = `
  select format('%I.%I', n.nspname, c.relname) as name, array_agg(quote_ident(a.attname)) as columns
  from pg_class c
  join pg_namespace n on n.oid = c.relnamespace
  join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
  where c.relkind = 'r' and n.nspname in ('public', 'korvel', 'auth', 'storage', 'local')
    and c.oid <> 'local.changes'::regclass
  group by 1 order by 1`;

/** What an earlier database can say of columns that it did not have. */
const LATER_COLUMNS: Record<string, Record<string, string>> = {
  'korvel.employee_portals': {
    business_id: '(select business_id from public.korvel_employees where id = employee_id)',
  },
  'korvel.stored_value_uses': {
    business_id: '(select business_id from korvel.stored_value_codes where id = code_id)',
  },
};

/** Fills a new database with the rows of an earlier one, whatever migrations had made it. */
export async function carryRows(from: PGlite, to: PGlite): Promise<void> {
  const known = new Map((await from.query<Table>(TABLES)).rows.map(({ name, columns }) => [name, columns]));
  const { rows: tables } = await to.query<Table>(TABLES);
  await to.transaction(async (transaction) => {
    // They are as triggers have left them, and their keys were checked.
    await transaction.exec('set local session_replication_role = replica');
    for (const { name, columns } of tables) {
      // What migrations have written themselves holds as they write it now.
      const { rows } = await transaction.query(`select from ${name} limit 1`);
      const earlier = known.get(name);
      if (rows.length > 0 || !earlier) continue;
      const values = columns.flatMap((column) => {
        const value = earlier.includes(column) ? column : LATER_COLUMNS[name]?.[column];
        return value ? [{ column, value }] : [];
      });
      const { blob } = await from.query(
        `copy (select ${values.map(({ value }) => value)} from ${name}) to '/dev/blob'`,
      );
      if (!blob?.size) continue;
      await transaction
        .query(`copy ${name} (${values.map(({ column }) => column)}) from '/dev/blob'`, [], { blob })
        .catch((error: Error) => {
          throw new Error(`The records of ${name} do not fit into its new table: ${error.message}`);
        });
    }
  });
}
