import type { PGlite } from '@electric-sql/pglite';

interface Table {
  name: string;
  columns: string[];
}

/**
 * All tables but the one of changes that wait for sockets: those that are open now have heard nothing of this
 * database yet.
 */
const TABLES = `
  select format('%I.%I', n.nspname, c.relname) as name, array_agg(quote_ident(a.attname)) as columns
  from pg_class c
  join pg_namespace n on n.oid = c.relnamespace
  join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
  where c.relkind = 'r' and n.nspname in ('public', 'korvel', 'auth', 'storage', 'local')
    and c.oid <> 'local.changes'::regclass
  group by 1 order by 1`;

/** Fills a new database with the rows of an earlier one, whatever migrations had made it. */
export async function carryRows(from: PGlite, to: PGlite): Promise<void> {
  const known = new Map((await from.query<Table>(TABLES)).rows.map(({ name, columns }) => [name, columns]));
  const { rows: tables } = await to.query<Table>(TABLES);
  await to.transaction(async (transaction) => {
    // The rows are as triggers have left them, and their keys were checked.
    await transaction.exec('set local session_replication_role = replica');
    for (const { name, columns } of tables) {
      // Rows that the migrations have written themselves stay as they are written now.
      const { rows } = await transaction.query(`select from ${name} limit 1`);
      const earlier = known.get(name);
      if (rows.length > 0 || !earlier) continue;
      const kept = columns.filter((column) => earlier.includes(column));
      const { blob } = await from.query(`copy (select ${kept} from ${name}) to '/dev/blob'`);
      if (!blob?.size) continue;
      await transaction
        .query(`copy ${name} (${kept}) from '/dev/blob'`, [], { blob })
        .catch((error: Error) => {
          throw new Error(`The records of ${name} do not fit into its new table: ${error.message}`);
        });
    }
  });
}
